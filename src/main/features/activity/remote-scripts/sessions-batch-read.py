# Reads this machine's session logs and the memory plug-ins' state. A failure leaves its part of the response
# empty. Items that don't fit in the response are omitted.
import base64
import io
import re
import subprocess
import tempfile
from urllib.parse import unquote

MAX_BYTES = PAYLOAD["maxBytes"]
# A larger response would exceed the client's time limit on many connections.
MAX_ANSWER_CHARS = 15000000
MAX_STATE_CHARS = 262144
ZSTD_SECONDS = 5
PACKED = (".zst", ".zstd")
MAX_PACKED_BYTES = 8000000
TITLE_MARK = b'"type":"custom-title"'
TITLE_SEARCH_BYTES = 32000000
MAX_TITLE_ROW_BYTES = 10000
# The client shortens the lines of its own logs in the same way.
LONG_LINE_BYTES = MAX_BYTES // 8
MAX_PARSED_BYTES = 50000000
KEPT_CHARS = 25000
PROBE_BYTES = 16000


# Logs


def open_log(item):
    """Opens a log with the beginnings of those that it continues in front of it."""
    log = open_file(item["filePath"])
    if os.path.basename(item["filePath"]).startswith("model-io-"):
        return without_earlier_messages(log)
    unread = dict(item.get("earlierLogs") or {})
    while unread:
        earlier_id, end = history_base(log)
        path = unread.pop(earlier_id, None)
        if path is None or end <= 0:
            break
        try:
            with open_file(path) as earlier:
                beginning = earlier.read(end)
        except Exception:
            break
        with log:
            log = io.BytesIO(beginning + b"\n" + log.read())
    return log


def history_base(log):
    """Returns the id of the log that this one continues, and how many bytes of that count."""
    try:
        base = json.loads(log.readline())["payload"]["history_base"]
        return base["thread_id"], int(base["end_byte_offset"])
    except (ValueError, TypeError, KeyError):
        return None, 0
    finally:
        log.seek(0)


def open_file(path):
    if not path.endswith(PACKED):
        return open(path, "rb")
    try:
        import zstandard

        with open(path, "rb") as file:
            return io.BytesIO(zstandard.ZstdDecompressor().stream_reader(file).read())
    except Exception:
        command = ["zstd", "-dc", "--", path]
        run = subprocess.run(command, stdout=subprocess.PIPE, timeout=ZSTD_SECONDS, check=True)
        return io.BytesIO(run.stdout)


def packed_log(path):
    """Returns a log as it is, for the client to unpack: many machines have no zstd."""
    with open(path, "rb") as file:
        data = file.read(MAX_PACKED_BYTES + 1)
    return {"packed": base64.b64encode(data).decode("ascii")} if len(data) <= MAX_PACKED_BYTES else {}


def read_log(item):
    """Reads a whole log, the head and tail of a long one, or the lines before an offset."""
    with open_log(item) as opened:
        log = opened if opened.seek(0, 2) <= MAX_BYTES else shorten_long_lines(opened)
        if "before" in item:
            return lines_before(log, item["before"], item["headEnd"], MAX_BYTES)
        size = log.seek(0, 2)
        log.seek(0)
        if size <= MAX_BYTES:
            return {"content": decode(log.read())}
        head = log.read(MAX_BYTES // 4)
        head_end = head.rfind(b"\n") + 1
        tail = lines_before(log, size, head_end, MAX_BYTES - len(head))
        title_row = find_title_row(log, head_end, size)
        return {"content": decode(head[:head_end]), "headEnd": head_end, "tail": tail, "titleRow": title_row}


def shorten_long_lines(log):
    """Leaves out the middle of long strings in long lines, so that the words beside them can be read."""
    size = log.seek(0, 2)
    parts = []
    place = 0
    for start, end in long_lines(log, size):
        line = shorten_strings(read_part(log, start, end))
        if line is not None:
            parts += [(log, place, start), (io.BytesIO(line), 0, len(line))]
            place = end
    return JoinedParts(parts + [(log, place, size)]) if parts else log


def long_lines(log, size):
    """Looks for a line break once per LONG_LINE_BYTES, because reading all of a log would take much longer."""

    def last_line_start(first, last):
        line_feed = read_part(log, first, last).rfind(b"\n")
        return first + line_feed + 1 if line_feed >= 0 else None

    start = 0
    while start + LONG_LINE_BYTES < size:
        limit = start + LONG_LINE_BYTES
        following = last_line_start(limit - PROBE_BYTES, limit) or last_line_start(start, limit)
        if following is None:
            log.seek(limit)
            end = limit + len(log.readline().rstrip(b"\n"))
            if end - start <= MAX_PARSED_BYTES:
                yield start, end
            following = end + 1
        start = following


def without_earlier_messages(log):
    """ZCode logs each call of the model with the whole conversation, of which only the end is new."""
    with log:
        return io.BytesIO(b"".join(map(shorten_call, log)))


def shorten_call(line):
    try:
        call = json.loads(decode(line))
        messages = call["request"]["messages"]
        others = [place for place, message in enumerate(messages) if message["role"] != "user"]
        call["request"] = {"messages": project_line(messages) + messages[others[-1] + 1 if others else 0 :]}
        return json.dumps(call, ensure_ascii=False).encode("utf-8", "replace") + b"\n"
    except (ValueError, TypeError, KeyError, AttributeError, RecursionError):
        return line


def project_line(messages):
    """Returns the system message with only the line that names the project."""
    for content in [message["content"] for message in messages if message["role"] == "system"]:
        text = content if isinstance(content, str) else "\n".join(block.get("text", "") for block in content)
        found = re.search("^ *- Primary working directory: .+$", text, re.MULTILINE)
        if found:
            return [{"role": "system", "content": found.group()}]
    return []


def read_part(log, start, end):
    log.seek(start)
    return log.read(end - start)


def shorten_strings(line):
    """Returns None for a line without long strings."""
    cuts = []

    def shorten(value):
        if isinstance(value, dict):
            return {name: shorten(each) for name, each in value.items()}
        if isinstance(value, list):
            return [shorten(each) for each in value]
        if not isinstance(value, str) or len(value) <= 2 * KEPT_CHARS:
            return value
        cuts.append(len(value) - 2 * KEPT_CHARS)
        mark = "\n[\u2026 %d characters left out \u2026]\n" % cuts[-1]
        return value[:KEPT_CHARS] + mark + value[-KEPT_CHARS:]

    try:
        short = json.dumps(shorten(json.loads(decode(line))), ensure_ascii=False, separators=(",", ":"))
        return short.encode("utf-8", "replace") if cuts else None
    except (ValueError, RecursionError):
        return None


class JoinedParts:
    """Parts of files, each with its start and end, that are read as one file."""

    def __init__(self, parts):
        self.parts = parts
        self.size = sum(end - start for _, start, end in parts)
        self.place = 0

    def seek(self, offset, whence=0):
        self.place = offset + (self.size if whence == 2 else 0)
        return self.place

    def read(self, count=None):
        first = self.place
        last = self.size if count is None else min(self.size, first + count)
        pieces = []
        offset = 0
        for file, start, end in self.parts:
            skipped, wanted = max(first - offset, 0), min(last - offset, end - start)
            if skipped < wanted:
                pieces.append(read_part(file, start + skipped, start + wanted))
            offset += end - start
        self.place = last
        return b"".join(pieces)


def lines_before(log, place, head_end, byte_count):
    """Reads the complete lines before an offset. The text is empty if the last one exceeds the limit."""
    start = max(head_end, place - byte_count)
    log.seek(start)
    data = log.read(place - start)
    # The head ends at a line break; any other offset may be in the middle of a line.
    skipped = 0 if start == head_end else data.find(b"\n", 0, -1) + 1
    is_part_of_line = start > head_end and skipped == 0
    return {"text": "" if is_part_of_line else decode(data[skipped:]), "start": start + skipped}


def find_title_row(log, head_end, size):
    """Finds the last row in which the user named the session, which may be in the middle of the log."""
    first = max(head_end, size - TITLE_SEARCH_BYTES)
    log.seek(first)
    data = log.read(size - first)
    mark = data.rfind(TITLE_MARK)
    if mark < 0:
        return ""
    end = data.find(b"\n", mark)
    row = data[data.rfind(b"\n", 0, mark) + 1 : end if end >= 0 else None]
    return decode(row) if len(row) <= MAX_TITLE_ROW_BYTES else ""


def decode(data):
    return data.decode("utf-8", "replace")


# Databases


def newest_that_fit(read, count):
    """Returns a bundle with as many of the newest messages as fit in a response."""
    while True:
        content = json.dumps(read(count), ensure_ascii=False)
        if count <= 1 or len(json.dumps(content)) < MAX_ANSWER_CHARS:
            return content
        count //= 2


def opencode_bundle(session_id):
    with query_database(OPENCODE_DATABASE) as query:
        session, (_, table, order) = opencode_sessions(query, lambda _: "id = ?", session_id)[0]
        is_version_1 = table == "message"
        messages = query(
            """SELECT id, %s IFNULL(time_created, 0) AS time_created, IFNULL(data, '{}') AS data
               FROM %s WHERE session_id = ? ORDER BY %s"""
            % ("" if is_version_1 else "type,", table, order),
            session_id,
        )
        parts = []
        if is_version_1:
            parts = query(
                """SELECT message_id, IFNULL(time_created, 0) AS time_created, IFNULL(data, '{}') AS data
                   FROM part WHERE session_id = ? ORDER BY time_created""",
                session_id,
            )
    for row in parts if is_version_1 else messages:
        row["data"] = without_tool_output(row["data"])

    def newest(count):
        kept = messages[-count:]
        ids = {message["id"] for message in kept}
        return {
            "session": session,
            "isCut": count < len(messages),
            "messages": kept,
            "parts": [part for part in parts if part["message_id"] in ids],
        }

    return newest_that_fit(newest, len(messages))


def without_tool_output(data):
    """Drops tool output, which is most of a session's size and which the client never shows."""
    try:
        record = json.loads(data)
        kept = shown_fields(record)
        # In version 2, a message holds its parts.
        if "content" in record:
            kept["content"] = [shown_fields(part) for part in record["content"]]
        return json.dumps(kept, ensure_ascii=False)
    except (ValueError, TypeError):
        return data


def shown_fields(part):
    return {name: part[name] for name in ("type", "text", "synthetic") if name in part}


JOURNAL_ROWS = """SELECT seq, epoch, kind, status, IFNULL(at_ms, 0) AS at_ms, inbound_seq, chat_id, thread_id,
    message_id, actor, IFNULL(text, '') AS text, IFNULL(detail_json, '{}') AS detail_json
  FROM cognition_journal WHERE status IN ('COMMITTED', 'UNCERTAIN')"""

ACTIVITIES = """SELECT id, kind, IFNULL(title, '') AS title, IFNULL(summary, '') AS summary, inbound_seq, status,
    IFNULL(detail_json, '{}') AS detail_json, IFNULL(occurred_at_ms, 0) AS occurred_at_ms
  FROM activities"""

ACTIVITY_KINDS = """('memory.attached', 'agent.turn_started', 'agent.steered', 'agent.tool_called',
  'agent.tool_completed', 'agent.tool', 'delivery.silent', 'task.created')"""


def harness_bundle(address):
    instance, view, target = address.split("/", 2)
    instance, target = unquote(instance), unquote(target)
    if not instance or any(part in instance for part in ("/", "\\", "..")) or view not in ("chat", "epoch"):
        raise ValueError("not an address of the harness")
    path = os.path.join(HOME, ".kx-hollowmere", "data", instance, "hollowmere.sqlite3")
    chosen, key = ("chat_id", target) if view == "chat" else ("epoch", int(target))

    with query_database(path) as query:
        epochs = query(
            """SELECT DISTINCT epoch FROM cognition_journal
               WHERE kind = 'inbound' AND status IN ('COMMITTED', 'UNCERTAIN') ORDER BY epoch DESC LIMIT 12"""
        )
        bundle = {
            "instanceName": instance,
            "viewMode": view,
            "target": target,
            "sourceFilePath": "%s#%s/%s" % (path, view, target),
            "availableEpochs": [row["epoch"] for row in epochs if row["epoch"] is not None],
            "chatSources": query(
                "SELECT chat_id, IFNULL(chat_type, '') AS chat_type, name, source_ref FROM chat_sources"
            ),
            "syncRows": sync_rows(query),
        }

        def newest(count):
            inbound = query(
                "%s AND kind = 'inbound' AND %s = ? ORDER BY seq DESC LIMIT ?" % (JOURNAL_ROWS, chosen), key, count
            )
            outbound = query(
                "%s AND kind = 'outbound' AND %s = ? AND seq >= ? ORDER BY seq" % (JOURNAL_ROWS, chosen),
                key,
                inbound[-1]["seq"] if inbound else 0,
            )
            journal = inbound + (outbound if inbound else [])
            return dict(bundle, journalRows=journal, activities=activities_of(query, inbound))

        return newest_that_fit(newest, 40)


def activities_of(query, inbound):
    numbers = [row["inbound_seq"] for row in inbound if row["inbound_seq"] is not None]
    activities = query(
        "%s WHERE inbound_seq IN (%s) AND kind IN %s ORDER BY id"
        % (ACTIVITIES, ",".join("?" * len(numbers)), ACTIVITY_KINDS),
        *numbers
    )
    called = {tool_id(activity) for activity in activities if activity["kind"] == "agent.tool_called"}
    completed = {tool_id(activity) for activity in activities if activity["kind"] == "agent.tool_completed"}
    open_calls = called - completed - {None}
    if not open_calls:
        return activities
    # A call's completion may be logged without its message.
    known = {activity["id"] for activity in activities}
    later = query(
        "%s WHERE kind = 'agent.tool_completed' AND id BETWEEN ? AND ? ORDER BY id LIMIT 400" % ACTIVITIES,
        min(known),
        max(known) + 120,
    )
    return activities + [row for row in later if row["id"] not in known and tool_id(row) in open_calls]


def tool_id(activity):
    try:
        return json.loads(activity["detail_json"])["toolId"] or None
    except (ValueError, TypeError, KeyError):
        return None


def sync_rows(query):
    """Older harnesses don't have all of these columns, or not even the table."""
    columns = columns_of(query, "kx_session_sync")
    if not columns:
        return []
    defaults = {"finalized_seq": "-1", "archived_seq": "0", "archived_at_ms": "NULL"}
    later = [
        "%s AS %s" % ("IFNULL(%s, %s)" % (name, default) if name in columns else default, name)
        for name, default in defaults.items()
    ]
    return query(
        "SELECT epoch, IFNULL(session_id, '') AS session_id, uri, IFNULL(synced_seq, 0) AS synced_seq, %s"
        " FROM kx_session_sync" % ", ".join(later)
    )


# Responses


def read_item(item):
    answer = read_content(item)
    answer["stateTexts"] = {path: text_of(path) for path in item.get("statePaths", [])}
    answer["recallTexts"] = recall_texts(item["recallFolder"]) if "recallFolder" in item else []
    return answer


def read_content(item):
    path = item["filePath"]
    try:
        if path.startswith(HARNESS_ADDRESS):
            return {"content": harness_bundle(path[len(HARNESS_ADDRESS) :])}
        if path.startswith(OPENCODE_ADDRESS):
            return {"content": opencode_bundle(path[len(OPENCODE_ADDRESS) :])}
        return read_log(item)
    except Exception:
        try:
            return packed_log(path) if path.endswith(PACKED) else {}
        except OSError:
            return {}


def recall_texts(folder):
    try:
        turns = os.listdir(full_path(folder))
    except OSError:
        return []
    return [text_of("%s/%s/recall.json" % (folder, turn)) for turn in turns]


def text_of(path):
    try:
        with open(full_path(path), encoding="utf-8", errors="replace") as file:
            return file.read(MAX_STATE_CHARS)
    except OSError:
        return ""


def full_path(path):
    folder, rest = path.split("/", 1)
    return os.path.join({"~": HOME, "$TEMP": tempfile.gettempdir()}[folder], rest)


answers = []
room = MAX_ANSWER_CHARS
for item in PAYLOAD["items"]:
    text = json.dumps(item["filePath"]) + ": " + json.dumps(read_item(item))
    room -= len(text)
    if answers and room < 0:
        break
    answers.append(text)
print('{"items": {' + ", ".join(answers) + "}}")
