function main()
    local total = 0
    for round = 1, 500 do
        local parts = {}
        for i = 0, 99 do parts[#parts + 1] = 'item' .. i end
        for part in table.concat(parts, ','):gmatch('[^,]+') do total = total + #part end
    end
    return total
end
