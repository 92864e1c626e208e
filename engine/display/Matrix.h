// A 2D transform: (x, y) becomes (a·x + c·y + tx, b·x + d·y + ty).
#pragma once

struct Matrix {
    float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    float x(float px, float py) const { return a * px + c * py + tx; }
    float y(float px, float py) const { return b * px + d * py + ty; }
    // The transform that applies this one first, then `next`.
    Matrix then(const Matrix& next) const {
        return {next.a * a + next.c * b, next.b * a + next.d * b, next.a * c + next.c * d,
                next.b * c + next.d * d, next.x(tx, ty),          next.y(tx, ty)};
    }
    static Matrix scale(float x, float y) { return {x, 0, 0, y, 0, 0}; }
    static Matrix move(float x, float y) { return {1, 0, 0, 1, x, y}; }
};
