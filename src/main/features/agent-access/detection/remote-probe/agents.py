# Detects the catalog's agents and the product's integration in them. Read-only.

MARKERS = ("quorindale", "kx-memory", "kx_memory", "halvetdb")
COPILOT_ARTIFACTS = {"config.json", "mcp-config.json", "hooks", "session-state", "instructions", "skills"}
INSPECTED_CHARACTERS = 256 * 1024
HOME = expand("~")


def nvm_order(bin_folder):
    name = os.path.basename(os.path.dirname(bin_folder))
    numbers = [int(number) for number in re.findall(r"\d+", name)[:3]]
    return numbers + [0] * (3 - len(numbers)), name


NVM_BINS = sorted(glob.glob(expand("~/.nvm/versions/node/*/bin")), key=nvm_order, reverse=True)
TOOL_DIRS = PAYLOAD["toolDirs"]
EXTRA_BINS = [
    *[os.path.join(HOME, path) for path in TOOL_DIRS["nodeManagers"]],
    *NVM_BINS,
    *[os.path.join(HOME, path) for path in TOOL_DIRS["tools"]],
    *TOOL_DIRS["macApps"],
    "/opt/homebrew/bin",
    "/usr/local/bin",
    "/usr/bin",
    "/bin",
]
SEARCH_DIRS = [path for path in EXTRA_BINS if os.path.isdir(path)]
SEARCH_DIRS += [path for path in os.environ.get("PATH", "").split(":") if path]


def is_program(path):
    return os.path.isfile(path) and os.access(path, os.X_OK)


def find_program(command, excluded):
    for folder in SEARCH_DIRS:
        path = os.path.join(folder, command)
        if not is_program(path):
            continue
        spellings = (path.lower(), os.path.realpath(path).lower())
        if not any(spelling.endswith(suffix.lower()) for spelling in spellings for suffix in excluded):
            return path
    return None


def mentions_product(text):
    text = text.lower()
    return any(marker in text for marker in MARKERS)


def members_at(value, path):
    if not path:
        return [value]
    fields = value if isinstance(value, dict) else {}
    chosen = fields.values() if path[0] == "*" else [fields.get(path[0])]
    return [found for each in chosen for found in members_at(each, path[1:])]


def without_disabled(value):
    if not isinstance(value, dict):
        return value
    return {name: each for name, each in value.items() if each is not False}


def text_of_tables(text, parts):
    def is_in(name, table):
        return name == table or name.startswith(table + ".")

    lines = []
    counts = "" in parts["tables"]
    for line in text.split("\n"):
        header = re.match(r"\s*\[+(.+?)\]+\s*(?:#.*)?$", line)
        if header:
            name = re.sub(r"[\"'\s]", "", header.group(1))
            counts = any(table and is_in(name, table) for table in parts["tables"])
            counts = counts and not is_in(name, parts["exceptTable"])
        if counts and not line.lstrip().startswith("#"):
            lines.append(line)
    return "\n".join(lines)


def acting_text(path, parts):
    if "tables" in parts:
        return text_of_tables(read_text(path) or "", parts)
    document = read_object(path)
    if not document:
        return read_text(path)
    found = [without_disabled(each) for names in parts["members"] for each in members_at(document, names)]
    return json.dumps(found, ensure_ascii=False)


def has_marker(catalog_path):
    path = expand(catalog_path)
    if os.path.isdir(path):
        return mentions_product(catalog_path) or any(map(mentions_product, names_in(path)))
    parts = PAYLOAD["actingParts"].get(catalog_path)
    text = acting_text(path, parts) if parts else read_text(path, INSPECTED_CHARACTERS)
    if text is None:
        return False
    # The user name in the home path may contain a marker.
    return path.endswith("kxcli.conf") or mentions_product(text.lower().replace(HOME.lower(), ""))


def is_unreadable(catalog_path):
    path = expand(catalog_path)
    return os.path.exists(path) and not os.access(path, os.R_OK)


def is_for_this_system(path):
    return "AppData" not in path and not path.endswith((".exe", ".cmd"))


def labelled(label, paths, is_there):
    return ["%s: %s" % (label, path) for path in map(expand, paths) if is_there(path)]


def has_copilot_files(path):
    return not COPILOT_ARTIFACTS.isdisjoint(names_in(path))


def hollowmere_instances():
    data = expand("~/.kx-hollowmere/data")
    return [
        name
        for name in names_in(data)
        if not os.path.islink(os.path.join(data, name))
        and os.path.isfile(os.path.join(data, name, "hollowmere.sqlite3"))
    ]


def mcp_entry(path):
    servers = read_object(path).get("mcpServers")
    return servers.get("quorindale") if isinstance(servers, dict) else None


def is_unparsable(path):
    return '"quorindale"' in (read_text(path) or "") and not read_object(path)


def findings(spec):
    def usable(field):
        return filter(is_for_this_system, spec[field])

    programs = [find_program(name, spec.get("excludeCommandSuffixes", [])) for name in spec["commands"]]
    is_there = has_copilot_files if spec["id"] == "copilot" else os.path.exists
    found = {
        "id": spec["id"],
        "runtimeEvidence": ["CLI: " + path for path in programs if path]
        + labelled("可执行文件", usable("binaryPaths"), is_program)
        + labelled("应用", spec["appPaths"], os.path.exists),
        "configDirEvidence": labelled("配置目录", usable("detectPaths"), is_there),
        "configPath": expand(spec["configPaths"][0]),
        "pluginVersion": installed_version(spec["id"]),
        "unreadable": list(filter(is_unparsable, spec["mcpConfigurations"])),
        "mcpEntries": list(filter(None, map(mcp_entry, spec["mcpConfigurations"]))),
    }
    if spec["id"] == "hollowmere":
        names = hollowmere_instances()
        databases = ["~/.kx-hollowmere/data/%s/hollowmere.sqlite3" % name for name in names]
        found["runtimeEvidence"] += ["实例: " + name for name in names]
        found.update(pluginMatches=databases, mcpMatches=databases, hookMatches=[])
    else:
        for kind in ("plugin", "mcp", "hook"):
            paths = spec[kind + "InspectPaths"]
            found[kind + "Matches"] = list(filter(has_marker, paths))
            found["unreadable"] += filter(is_unreadable, paths)
    return found


answer = {
    "results": [findings(spec) for spec in PAYLOAD["specs"]],
    "kxCliConf": read_text("~/.quorindale/kxcli.conf"),
}
print(json.dumps(answer))
