# Lists the texts in PAYLOAD["places"].
import hashlib
from itertools import islice


def folders_of(place):
    """Lists a place's base folders, each with its name if the place repeats in several."""
    each = place.get("eachIn")
    if not each:
        return [("", HOME)]
    parent = os.path.join(HOME, each["folder"])
    folders = [(name, os.path.join(parent, name)) for name in names_in(parent)]
    return [
        (name, path)
        for name, path in folders
        if os.path.isdir(path) and (each.get("withLinks") or not os.path.islink(path))
    ]


def files_in(place, start):
    for path in place["paths"]:
        if "walk" in place:
            yield from files_below(os.path.join(start, path), place["walk"], enters_links=False)
        else:
            yield os.path.join(start, path)


items = []
for index, place in enumerate(PAYLOAD["places"]):
    for folder, start in folders_of(place):
        for path in islice(files_in(place, start), PAYLOAD["maxFiles"]):
            found = read_text_file(path)
            if found is None:
                continue
            text, facts = found
            item = {**facts, "place": index, "folder": folder, "filePath": path}
            if text is None:
                items.append({**item, "isTooLarge": True})
                continue
            items.append({
                **item,
                "preview": excerpt_of(without_front_matter(text), PAYLOAD["previewLength"]),
                "contentHash": hashlib.sha256(text.encode("utf-8")).hexdigest()[:16],
            })
print(json.dumps({"items": items, "failure": unread[0] if unread else None}))
