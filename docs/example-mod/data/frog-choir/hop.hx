// HScript: the frog hops with each note that it sings.
function opponentNoteHit(note) {
    if (note.isSustainNote) return; // a part of a long note
    dad.scale.y = dad.jsonScale * 1.1;
    FlxTween.tween(dad.scale, {y: dad.jsonScale}, 0.2);
}
