"""Make a font of the game from an installed one: fonts.py SOURCE OUTPUT NAME [ASCENT DESCENT WIDTH]

Keeps only Latin letters, signs and arrows. Gives the font a new name, because the licences ask for one if a
font is changed. ASCENT and DESCENT set the line height, as parts of the font's size. WIDTH is for fonts whose
letters are all equally wide: it enlarges them until they have this width, as a part of the size.
"""

import sys

from fontTools.subset import Options, Subsetter
from fontTools.ttLib import TTFont

source, output, name = sys.argv[1:4]
measures = [float(part) for part in sys.argv[4:]]

font = TTFont(source, recalcTimestamp=False)
options = Options()
options.hinting = False
options.notdef_outline = True
options.drop_tables += ["FFTM"]
options.name_IDs = [0, 1, 2, 3, 4, 5, 6, 13, 14]
subsetter = Subsetter(options)
# Latin, punctuation, currencies, letter-like signs, arrows, operators, shapes and notes.
kept = [(0x20, 0x7E), (0xA0, 0x24F), (0x2000, 0x206F), (0x20A0, 0x214F), (0x2190, 0x22FF), (0x25A0, 0x266F)]
subsetter.populate(unicodes=[code for first, last in kept for code in range(first, last + 1)])
subsetter.subset(font)

style = font["name"].getDebugName(2)
for name_id, text in ((1, name), (3, name), (4, f"{name} {style}"), (6, f"{name} {style}".replace(" ", ""))):
    for record in [record for record in font["name"].names if record.nameID == name_id]:
        font["name"].setName(text, name_id, record.platformID, record.platEncID, record.langID)
if "CFF " in font:
    table = font["CFF "].cff
    table.fontNames[0] = name.replace(" ", "")
    table.topDictIndex[0].FullName = table.topDictIndex[0].FamilyName = name

if measures:
    ascent, descent, width = measures
    size = font["head"].unitsPerEm = round(font["hmtx"]["a"][0] / width)
    ascent, descent = round(ascent * size), round(descent * size)
    header, metrics = font["hhea"], font["OS/2"]
    header.ascent, header.descent, header.lineGap = ascent, -descent, 0
    metrics.sTypoAscender, metrics.sTypoDescender, metrics.sTypoLineGap = ascent, -descent, 0
    metrics.usWinAscent, metrics.usWinDescent = ascent, descent

font.save(output)
