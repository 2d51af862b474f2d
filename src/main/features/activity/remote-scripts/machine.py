# Code shared by both scripts. The client prepends PAYLOAD and `import json`.
import contextlib
import os
from urllib.parse import quote

HOME = os.path.expanduser("~")

# Id prefixes of sessions that are stored in databases.
HARNESS_ADDRESS = "hollowmere-db://"
OPENCODE_ADDRESS = "opencode-db://"
OPENCODE_DATABASE = os.path.join(HOME, ".local", "share", "opencode", "opencode.db")
# The tables of OpenCode's two versions, with the order of the messages. The client has the same.
OPENCODE_VERSIONS = [("session", "message", "time_created"), ("session_v2", "session_message", "seq")]


@contextlib.contextmanager
def query_database(path):
    """Provides a function that runs a query and returns its rows. The agent may be writing meanwhile."""
    import sqlite3

    address = "file:" + quote(path, safe="/\\:") + "?mode=ro"
    with contextlib.closing(sqlite3.connect(address, uri=True, timeout=2)) as database:
        database.row_factory = sqlite3.Row
        database.text_factory = lambda text: text.decode("utf-8", "replace")
        yield lambda query, *values: [dict(row) for row in database.execute(query, values)]


def opencode_sessions(query, condition, *values):
    """
    Returns the sessions that have messages, each with its version's tables. Version 2 has copied those of version 1, and
    some users went back, so the copy that was changed last counts.
    """
    versions = [version for version in OPENCODE_VERSIONS if columns_of(query, version[0])]
    # Version 1 may have the second table of version 2. Of an unknown form, the query tells what is missing.
    if OPENCODE_VERSIONS[1] not in versions:
        versions = OPENCODE_VERSIONS[:1]
    newest = {}
    for version in versions:
        rows = query(
            """SELECT id, IFNULL(directory, '') AS directory, IFNULL(title, '') AS title, version,
                 IFNULL(time_created, 0) AS time_created, IFNULL(time_updated, 0) AS time_updated
               FROM %s WHERE %s AND id IN (SELECT session_id FROM %s) ORDER BY time_updated DESC LIMIT 2000"""
            % (version[0], condition(version[0]), version[1]),
            *values
        )
        for row in rows:
            known = newest.get(row["id"])
            if not known or change_time(row) > change_time(known[0]):
                newest[row["id"]] = (row, version)
    return list(newest.values())


def change_time(row):
    return row["time_updated"] or row["time_created"]


def columns_of(query, table):
    return {column["name"] for column in query("PRAGMA table_info(%s)" % table)}
