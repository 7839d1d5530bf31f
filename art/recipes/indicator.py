"""What bobs while the game waits: a float on the water."""
from studio import puppet, sheet, svg
from studio.puppet import swing

BOX = (0, 0, 240, 200)
WATER = (120, 146)

FLOAT = """
<linearGradient id="top" x1="0" y1="0" x2="1" y2="1"><stop stop-color="#FF9C82"/><stop offset=".45" stop-color="#FF6347"/><stop offset="1" stop-color="#C93A2C"/></linearGradient>
<linearGradient id="low" x1="0" y1="0" x2="1" y2="1"><stop stop-color="#FFFFFF"/><stop offset=".6" stop-color="#E3EEF5"/><stop offset="1" stop-color="#A9BFD0"/></linearGradient>
<linearGradient id="rod" x1="0" x2="1"><stop stop-color="#FFE38A"/><stop offset="1" stop-color="#E9A21B"/></linearGradient>
<rect x="115" y="26" width="10" height="56" rx="5" fill="url(#rod)"/>
<circle cx="120" cy="28" r="10" fill="url(#top)"/>
<path d="M82 112a38 40 0 0 1 76 0z" fill="url(#top)"/>
<path d="M82 112a38 42 0 0 0 76 0z" fill="url(#low)"/>
<rect x="81" y="107" width="78" height="10" rx="5" fill="#12324F"/>
<path d="M94 99q3-13 15-18" fill="none" stroke="#fff" stroke-width="6" stroke-linecap="round" opacity=".75"/>
"""
RING = '<ellipse cx="120" cy="146" rx="56" ry="17" fill="none" stroke="#CBEFFF" stroke-width="6"/>'
# The water in front hides the float's foot.
FRONT = '<path d="M72 146q24 15 48 15t48-15q4 17-14 23-16 5-34 5t-34-5q-18-6-14-23z" fill="#3391CB" opacity=".85"/>'


def build():
    pictures = sheet.Sheet("Ani/Indicator", 2)
    p = puppet.Puppet("Ani_Indicator", BOX, 1.0, origin=(120, 110))
    p.bone("ring1", WATER)
    p.bone("ring2", WATER)
    p.bone("float", WATER)
    p.bone("front", WATER)
    for slot, drawing in (("ring1", RING), ("ring2", RING), ("float", FLOAT), ("front", FRONT)):
        name = "Indicator_" + slot.rstrip("12")
        if name not in [q.name for q in pictures.pictures]:
            pictures.add(puppet.part(name, svg.sheet_of(240, 200, drawing), BOX))
        p.slot(slot, slot, name)
    wide = [[0, .55, .55], [1.6, 2, 2]]
    late = [[0, 1.275, 1.275], [.8, 2, 2, "step"], [.801, .55, .55], [1.6, 1.275, 1.275]]
    p.play("Animation1", 1.6, True,
           {"float": {"move": swing(1.6, 0, 9), "rotate": swing(1.6, 9, phase=.25)}, "front": {"scale": swing(1.6, .04, .08, middle=(1, 1))},
            "ring1": {"scale": wide}, "ring2": {"scale": late}},
           {"ring1": {"color": [[0, "#ffffffff"], [1.6, "#ffffff00"]]},
            "ring2": {"color": [[0, "#ffffff80"], [.8, "#ffffff00", "step"], [.801, "#ffffffff"], [1.6, "#ffffff80"]]}})
    files = pictures.write()
    p.sheets = p.pages(pictures)
    return files + p.write("Ani/Ani_Indicator.ExportJson")
