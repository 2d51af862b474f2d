/** Prints a text file without its byte order mark. A part of a file would be taken for the whole. */
export const READ_FILE_PY = `
import os

try:
    with open(os.path.expanduser(PAYLOAD["path"]), "rb") as file:
        content = file.read(PAYLOAD["maxBytes"] + 1)
    if len(content) > PAYLOAD["maxBytes"]:
        print(json.dumps({"ok": False, "isTooLarge": True}))
    else:
        text = content.decode("utf-8-sig", "replace")
        is_garbled = text.count("\\ufffd") > content.count("\\ufffd".encode("utf-8"))
        print(json.dumps({"ok": True, "content": text, "isGarbled": is_garbled}))
except OSError as error:
    print(json.dumps({"ok": False, "error": str(error)}))
`;

/**
 * Replaces a file's content, following a symbolic link. The machine may be shared, so the temporary file
 * never has wider permissions than the final one. A read-only file, or one that another program has changed
 * since it was read, stays as it is.
 */
export const WRITE_FILE_PY = `
import glob
import os
import time

LEFT_BEHIND_AFTER_SECONDS = 3600


def text_in(path):
    try:
        with open(path, "rb") as file:
            return file.read().decode("utf-8-sig", "replace")
    except FileNotFoundError:
        return None


def version_of(path):
    try:
        facts = os.stat(path)
    except FileNotFoundError:
        return None
    return facts.st_ino, facts.st_size, facts.st_mtime_ns


def refuse(**reason):
    print(json.dumps({"ok": False, **reason}))
    raise SystemExit


def remove_leftovers(target):
    """A machine that is switched off during a write keeps its temporary file."""
    for path in glob.glob(glob.escape(target) + ".kx-*.tmp"):
        if time.time() - os.path.getmtime(path) > LEFT_BEHIND_AFTER_SECONDS:
            os.unlink(path)


def replace_text(target):
    if os.path.isfile(target) and not os.stat(target).st_mode & 0o222:
        refuse(isReadOnly=True)
    os.makedirs(os.path.dirname(target), exist_ok=True)
    remove_leftovers(target)
    temporary = "%s.kx-%s.tmp" % (target, os.urandom(4).hex())
    mode = int(PAYLOAD.get("mode", 0o600))
    descriptor = os.open(temporary, os.O_WRONLY | os.O_CREAT | os.O_EXCL, mode)
    try:
        with os.fdopen(descriptor, "wb") as file:
            try:
                os.fchmod(descriptor, mode)
            except OSError:
                pass
            file.write(PAYLOAD["content"].encode("utf-8"))
            file.flush()
            os.fsync(descriptor)
        version = version_of(target)
        if "basedOn" in PAYLOAD and text_in(target) != PAYLOAD["basedOn"]:
            refuse(isChanged=True)
        if "basedOn" in PAYLOAD and version_of(target) != version:
            refuse(isChanged=True)
        os.replace(temporary, target)
    except BaseException:
        os.unlink(temporary)
        raise


path = os.path.abspath(os.path.expanduser(PAYLOAD["path"]))
try:
    replace_text(os.path.realpath(path))
except OSError as error:
    refuse(error="%s: %s" % (path, error.strerror or error))
print(json.dumps({"ok": True, "path": path}))
`;
