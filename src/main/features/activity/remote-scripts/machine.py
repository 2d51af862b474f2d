# Code shared by both scripts. The client prepends PAYLOAD and `import json`.
import contextlib
import os
from urllib.parse import quote

HOME = os.path.expanduser("~")

# Id prefixes of sessions that are stored in databases.
HARNESS_ADDRESS = "hollowmere-db://"
OPENCODE_ADDRESS = "opencode-db://"


@contextlib.contextmanager
def query_database(*path_in_home):
    """Provides a function that runs a query and returns its rows. The agent may be writing meanwhile."""
    import sqlite3

    address = "file:" + quote(os.path.join(HOME, *path_in_home), safe="/\\:") + "?mode=ro"
    with contextlib.closing(sqlite3.connect(address, uri=True, timeout=2)) as database:
        database.row_factory = sqlite3.Row
        database.text_factory = lambda text: text.decode("utf-8", "replace")
        yield lambda query, *values: [dict(row) for row in database.execute(query, values)]
