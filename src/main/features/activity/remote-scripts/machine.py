# What both scripts need. The client puts PAYLOAD and the module json in front.
import contextlib
import os
from urllib.parse import quote

HOME = os.path.expanduser("~")

# What the ids of sessions in databases begin with.
HARNESS_ADDRESS = "hollowmere-db://"
OPENCODE_ADDRESS = "opencode-db://"


@contextlib.contextmanager
def query_database(*path_in_home):
    """Gives a function that answers a query with records. The agent may be writing meanwhile."""
    import sqlite3

    address = "file:" + quote(os.path.join(HOME, *path_in_home), safe="/\\:") + "?mode=ro"
    with contextlib.closing(sqlite3.connect(address, uri=True, timeout=2)) as database:
        database.row_factory = sqlite3.Row
        database.text_factory = lambda text: text.decode("utf-8", "replace")
        yield lambda query, *values: [dict(row) for row in database.execute(query, values)]
