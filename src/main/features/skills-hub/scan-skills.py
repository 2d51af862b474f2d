# Lists the SKILL.md files below PAYLOAD["rootDirs"].
import hashlib


def front_matter_of(text):
    block = re.match(r"---\r?\n(.*?)\r?\n---", text, re.DOTALL)
    return block.group(1) if block else ""


items = []
for index, root_dir in enumerate(PAYLOAD["rootDirs"]):
    for path in files_below(os.path.join(HOME, root_dir), PAYLOAD["walk"], enters_links=True):
        real_path = os.path.realpath(path)
        found = read_text_file(real_path)
        if found is None or found[0] is None:
            continue
        text, facts = found
        body = re.sub(r"^#+\s+", "", without_front_matter(text), flags=re.MULTILINE)
        items.append({
            **facts,
            "root": index,
            "dirPath": os.path.dirname(path),
            "skillFilePath": real_path,
            "frontMatter": front_matter_of(text),
            "excerpt": excerpt_of(body, PAYLOAD["excerptLength"]),
            "contentHash": hashlib.sha1(text.encode("utf-8")).hexdigest()[:12],
        })
print(json.dumps({"items": items, "failure": unread[0] if unread else None}))
