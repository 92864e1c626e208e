function main()
    local ball = {x = 0, speed = 1.5, bounces = 0}
    for i = 0, 499999 do
        ball.x = ball.x + ball.speed
        if ball.x > 1000 then
            ball.x = 0
            ball.bounces = ball.bounces + 1
        end
    end
    return ball.bounces
end
