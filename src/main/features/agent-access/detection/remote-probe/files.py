# File readers that return empty values on failure. The client prepends PAYLOAD and `import json` to the
# combined script.
import glob
import os
import re
from datetime import datetime, timezone


def expand(path):
    return os.path.expanduser(path)


def names_in(folder):
    try:
        return os.listdir(expand(folder))
    except OSError:
        return []


def read_text(path, length=-1):
    try:
        with open(expand(path), encoding="utf-8-sig", errors="ignore") as file:
            return file.read(length)
    except OSError:
        return None


def read_object(path):
    """Returns an empty dict for anything but a JSON object."""
    try:
        document = json.loads(read_text(path) or "")
    except ValueError:
        return {}
    return document if isinstance(document, dict) else {}


def changed_at(path):
    try:
        return datetime.fromtimestamp(os.stat(expand(path)).st_mtime, timezone.utc).isoformat()
    except OSError:
        return ""
