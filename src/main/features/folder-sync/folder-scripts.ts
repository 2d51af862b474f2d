/** Resolves a typed path to a folder. */
export const REMOTE_VALIDATE_DIR_PY = `
import os

path = os.path.abspath(os.path.expanduser(PAYLOAD["path"]))
if os.path.isdir(path):
    name = os.path.basename(path.rstrip("/")) or path
    print(json.dumps({"ok": True, "resolvedPath": path, "folderName": name}))
else:
    print(json.dumps({"ok": False, "error": PAYLOAD["missing"]}))
`;

/** Prints a chunk of a file, with a stamp that detects a change between chunks. */
export const REMOTE_READ_BINARY_PY = `
import os, stat

try:
    path = os.path.expanduser(PAYLOAD["path"])
    facts = os.stat(path)
    max_bytes = int(PAYLOAD.get("maxBytes", 20 * 1024 * 1024))
    if stat.S_ISREG(facts.st_mode) and 0 < facts.st_size <= max_bytes:
        with open(path, "rb") as file:
            file.seek(int(PAYLOAD.get("offset", 0)))
            piece = file.read(int(PAYLOAD.get("length", max_bytes)))
        response = {
            "ok": True,
            "base64": base64.b64encode(piece).decode("ascii"),
            "size": facts.st_size,
            "stamp": "%d:%d" % (facts.st_mtime_ns, facts.st_ctime_ns),
        }
    else:
        response = {"ok": False, "error": PAYLOAD["refusal"]}
except Exception as error:
    response = {"ok": False, "error": str(error)}
print(json.dumps(response))
`;
