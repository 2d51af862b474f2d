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
        if found is None:
            continue
        text, facts = found
        folder = os.path.dirname(path)
        item = {
            **facts,
            "root": index,
            "dirPath": folder,
            "skillFilePath": real_path,
            "otherFileCount": sum(1 for _ in files_below(folder, PAYLOAD["otherFilesWalk"], enters_links=True)),
        }
        if text is None:
            items.append(item)
            continue
        body = re.sub(r"^#+\s+", "", without_front_matter(text), flags=re.MULTILINE)
        items.append({
            **item,
            "frontMatter": front_matter_of(text),
            "excerpt": excerpt_of(body, PAYLOAD["excerptLength"]),
            "contentHash": hashlib.sha1(text.encode("utf-8")).hexdigest()[:12],
        })
print(json.dumps({"items": items, "failure": unread[0] if unread else None}))
