"""Icons of 100 x 100 points: fish, treasures, what one wears, pets, and what pets let fall."""
from studio import family, sheet, svg, wardrobe
from studio.draw import Picture

SIZE = (100, 100)
GRADES = {"Normal": 20, "Rare": 15, "Hero": 10, "Legend": 8}
HEROES = ("Octopus", "Robot", "Blowfish", "Villain", "Goldbat", "Squid")


def add(of, name, text, box=(0, 0, 128, 128), size=SIZE):
    of.add(Picture(name, text, box, size, fine=3))


def fish():
    of = sheet.Sheet("UI/Icon_Fish", 1.25)
    for key, title, last in (("Normal", "Normal", 17), ("Rare", "Rare", 9), ("Boss", "Legend", 17)):
        for n in range(last + 1):
            add(of, f"Icon_Fish_{title}_{n or 'Brontavel'}", family.picture(f"fish/{key}_{n}"), (-4, -4, 136, 136))
    for n, name in enumerate(HEROES, 1):
        add(of, f"Icon_Fish_Hero_{n}", family.picture("fish/Special_" + name), (-4, -4, 136, 136))
    return of


def treasures():
    small, large = sheet.Sheet("UI/Icon_Treasure", 1.25), sheet.Sheet("UI/Treasure", 1.25)
    for grade, count in GRADES.items():
        for n in range(1, count + 1):
            text = family.picture(f"treasure/{grade}_{n}")
            add(small, f"Icon_Treasure_{grade}_{n}", text)
            add(large, f"Treasure_{grade}_{n}", text, size=(180, 180))
    return small, large


def costumes():
    of = sheet.Sheet("UI/Icon_Costume", 1)
    for form, title in (("cat", "Cat"), ("dog", "Dog")):
        for n in range(1, wardrobe.count("hair") + 1):
            add(of, f"Icon_{title}_Hair_{n}", wardrobe.worn("head", form, n), wardrobe.icon_box("hair", n))
        for n in range(1, wardrobe.count("costume") + 1):
            add(of, f"Icon_{title}_Body_{n}", wardrobe.worn(["body", "hand-down"], form, n), wardrobe.icon_box("costume", n))
    for part, title in (("wing", "Wing"), ("pole", "Pole"), ("vehicle", "Vehicle_A")):
        for n in range(1, wardrobe.count(part) + 1):
            add(of, f"Icon_{title}_{n}", wardrobe.worn(part, "cat", n), wardrobe.icon_box(part, n))
    for n in range(1, wardrobe.count("bait") + 1):
        path = wardrobe.file_of("bait", n)
        add(of, f"Icon_Bait_{n}", svg.read(path), svg.box_of(svg.tree(path)))
    return of


def pets():
    of = sheet.Sheet("UI/Icon_Shop_2", 1.5)
    for name in ("LoveDragon", "Slime", "Tovel", "Monkey"):
        add(of, "Icon_Pet_" + name, family.picture("pet/" + name), (-4, -4, 136, 136))
    for name, key in (("Item_hp", "HPpotion"), ("Fever", "Fever"), ("Item_time", "AddTime")):
        add(of, name, family.picture("pickup/Item_" + key), size=(74, 74))
    return of


def build():
    files = []
    for of in (fish(), *treasures(), costumes(), pets()):
        files += of.write(pages=1)
    return files
