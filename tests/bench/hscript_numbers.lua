function main()
    local list = {}
    for i = 0, 999 do list[i + 1] = i * 1.5 end
    local sum = 0.0
    for round = 1, 2000 do
        for i = 1, #list do sum = sum + (list[i] * 2 - i) end
    end
    return sum
end
