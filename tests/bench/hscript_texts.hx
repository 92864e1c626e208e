function main() {
    var total = 0;
    for (round in 0...500) {
        var parts = [];
        for (i in 0...100) parts.push('item' + i);
        for (part in parts.join(',').split(',')) total += part.length;
    }
    return total;
}
