# Lists this machine's sessions, newest first, and why folders and logs can't be read. PAYLOAD holds the same
# search tables that the client uses locally.
import re
import stat
import time

TITLE_INDEX_BYTES = 2 * 1024 * 1024

unread = []
unread_databases = []


def entry(agent_id, path, mtime_ms, size=None):
    return {"agentId": agent_id, "filePath": path, "mtimeMs": int(mtime_ms), "size": size}


def newest(entries, count):
    return sorted(entries, key=lambda entry: -entry["mtimeMs"])[:count]


def entries_of(folder, follows=lambda link: False):
    """Returns the names and paths of the subfolders and files. `follows` chooses symbolic links to folders."""
    folders, files = [], []
    try:
        with os.scandir(folder) as entries:
            for item in entries:
                if item.is_dir(follow_symlinks=False) or (item.is_symlink() and follows(item.path)):
                    folders.append((item.name, item.path))
                elif item.is_file(follow_symlinks=False):
                    files.append((item.name, item.path))
    except (FileNotFoundError, NotADirectoryError):
        pass
    except OSError as error:
        unread.append(str(error))
    return folders, files


def real_folder(path):
    """Returns the path with a slash at its end, so that one folder contains another if it begins its path."""
    return os.path.join(os.path.realpath(path), "")


REAL_ROOTS = [real_folder(os.path.join(HOME, root["path"])) for root in PAYLOAD["roots"]]


def link_test():
    """
    Returns a test for links to folders that are searched in no other way, such as those on another disk. Others
    would list sessions twice, or form a loop.
    """
    searched = list(REAL_ROOTS)

    def leads_elsewhere(link):
        folder = real_folder(link)
        if not os.path.isdir(folder) or any(map(folder.startswith, searched)):
            return False
        if any(other.startswith(folder) for other in searched):
            return False
        searched.append(folder)
        return True

    return leads_elsewhere


def log_entry(agent_id, path):
    """Returns None for a file that is missing, too small to hold a session, or can't be read."""
    try:
        facts = os.stat(path)
        if not stat.S_ISREG(facts.st_mode) or facts.st_size < PAYLOAD["minBytes"]:
            return None
        open(path, "rb").close()
    except (FileNotFoundError, NotADirectoryError):
        return None
    except OSError as error:
        unread.append(str(error))
        return None
    return entry(agent_id, path, facts.st_mtime * 1000, facts.st_size)


def text_of(path, byte_count, from_end=False):
    try:
        with open(path, "rb") as file:
            if from_end:
                file.seek(max(0, file.seek(0, 2) - byte_count))
            return file.read(byte_count).decode("utf-8", "ignore")
    except OSError:
        return ""


def logs_below(root):
    logs = re.compile(root["logs"], re.IGNORECASE)
    found = []
    leads_elsewhere = link_test()

    def walk(folder, below, depth):
        folders, files = entries_of(folder, leads_elsewhere)
        for name, path in files:
            log = log_entry(root["agentId"], path) if logs.search(below + "/" + name) else None
            if log:
                found.append(log)
        for name, path in folders:
            if depth > 0 and name != root.get("skippedFolder"):
                walk(path, below + "/" + name, depth - 1)

    walk(os.path.join(HOME, root["path"]), "", root["depth"])
    return newest(found, PAYLOAD["maxFiles"])


def transcripts():
    """Finds one transcript per conversation, excluding the runs that the harness started."""
    harness = [re.compile(pattern, re.IGNORECASE | re.ASCII) for pattern in PAYLOAD["harnessPatterns"]]
    conversations = {}

    def transcript_in(folder):
        for name in PAYLOAD["transcripts"]:
            path = os.path.join(folder, name)
            log = log_entry("antigravity", path)
            if not log:
                continue
            head = text_of(path, PAYLOAD["transcriptHeadBytes"])
            is_run = any(pattern.search(head) for pattern in harness)
            return None if is_run else log

    for root in PAYLOAD["transcriptRoots"]:
        for name, path in entries_of(os.path.join(HOME, root))[0]:
            found = transcript_in(os.path.join(path, ".system_generated", "logs"))
            known = conversations.get(name)
            if found and not (known and known["mtimeMs"] >= found["mtimeMs"]):
                conversations[name] = found
    return list(conversations.values())


def database_sessions(agent_id, path, list_sessions):
    """Lists the sessions of a database. If it can't be read, notes the reason."""
    try:
        if not os.path.isfile(path) or os.path.getsize(path) == 0:
            return []
        with query_database(path) as query:
            return list_sessions(query)
    except Exception as error:
        unread_databases.append({"agentId": agent_id, "path": path, "error": str(error)})
        return []


def harness_chats():
    found = []
    for instance, folder in entries_of(os.path.join(HOME, ".kx-hollowmere", "data"))[0]:
        database = os.path.join(folder, "hollowmere.sqlite3")

        def list_chats(query):
            chats = query(
                """SELECT chat_id, MAX(seq) AS seq,
                     MAX(CASE WHEN at_ms > 100000000000000 THEN at_ms / 1000 ELSE at_ms END) AS at
                   FROM cognition_journal
                   WHERE kind = 'inbound' AND status IN ('COMMITTED', 'UNCERTAIN') AND chat_id <> ''
                   GROUP BY chat_id ORDER BY seq DESC LIMIT 80"""
            )
            for chat in chats:
                mtime_ms = milliseconds(chat["at"]) or os.path.getmtime(database) * 1000
                yield entry("hollowmere", harness_address(instance, "chat", chat["chat_id"]), mtime_ms)

        found += database_sessions("hollowmere", database, lambda query: list(list_chats(query)))
    return found


def harness_address(*parts):
    # Leave the same characters unescaped as the client does.
    return HARNESS_ADDRESS + "/".join(quote(str(part), safe="!*'()~") for part in parts)


def milliseconds(time):
    """Older harnesses wrote times in seconds."""
    if not isinstance(time, (int, float)) or time <= 0:
        return 0
    return time * 1000 if time < 100000000000 else time


def opencode_entries(query):
    def is_own(sessions):
        # Sub-agents' sessions have a parent. Older databases don't have the column.
        return "parent_id IS NULL" if "parent_id" in columns_of(query, sessions) else "1"

    rows = [row for row, _ in opencode_sessions(query, is_own)]
    return newest([entry("opencode", OPENCODE_ADDRESS + row["id"], change_time(row)) for row in rows], 2000)


def find_unknown_databases():
    """Finds the databases in which newer versions of some agents keep their conversations."""
    for place in PAYLOAD["unknownDatabases"]:
        folders = [HOME]
        if "eachIn" in place:
            folders = [path for _, path in entries_of(os.path.join(HOME, place["eachIn"]))[0]]
        for folder in folders:
            path = os.path.join(folder, place["path"])
            # The newest rows may still be in the write-ahead log.
            times = [os.path.getmtime(file) for file in (path, path + "-wal") if os.path.isfile(file)]
            if os.path.isfile(path):
                yield {"agentId": place["agentId"], "path": path, "mtimeMs": max(times) * 1000}


def title_index(path):
    # New titles are appended to the end of the file.
    return text_of(os.path.join(HOME, path), TITLE_INDEX_BYTES, from_end=True)


sessions = [log for root in PAYLOAD["roots"] for log in logs_below(root)]
sessions += transcripts() + harness_chats()
sessions += database_sessions("opencode", OPENCODE_DATABASE, opencode_entries)
answer = {
    "files": newest(sessions, len(sessions)),
    "codexIndexText": title_index(".codex/session_index.jsonl"),
    "moskIndexText": title_index(".mosk/cli/session_index.jsonl"),
    "failure": unread[0] if unread else None,
    "unreadDatabases": unread_databases + list(find_unknown_databases()),
    "now": int(time.time() * 1000),
}
print(json.dumps(answer))
