function main() {
    var list = [for (i in 0...1000) i * 1.5];
    var sum = 0.0;
    for (round in 0...2000)
        for (i in 0...list.length) sum += list[i] * 2 - i;
    return sum;
}
