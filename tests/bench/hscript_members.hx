import bench.Ball;

function main() {
    var ball = new Ball();
    for (i in 0...500000) {
        ball.x += ball.speed;
        if (ball.x > 1000) {
            ball.x = 0;
            ball.bounces++;
        }
    }
    return ball.bounces;
}
