# Finds the version of the product's plug-in in one agent. Each reader returns (version, time) or None.

MARKED_CHARACTERS = 128 * 1024
INTEGRATION_VER_RE = re.compile(
    r"""QUORINDALE_INTEGRATION_VERSION['"]?\s*[:=]\s*['"]?v?(\d+\.\d+\.\d+(?:[-+][0-9A-Za-z.-]+)?)"""
)
SEMVER_RE = re.compile(r"v?(\d+)\.(\d+)\.(\d+)(?:-([0-9a-z.-]+))?(?:\+[0-9a-z.-]+)?", re.IGNORECASE)
INTEGRATIONS = "~/.quorindale/agent-integrations"


def filled(value):
    return value.strip() if isinstance(value, str) and value.strip() else None


def version_rank(version):
    """Orders versions by Semantic Versioning precedence."""
    match = SEMVER_RE.fullmatch(version.strip())
    if not match:
        return None
    parts = match.group(4).split(".") if match.group(4) else []
    order = [(0, int(part), "") if part.isdigit() else (1, 0, part) for part in parts]
    return [int(match.group(number)) for number in (1, 2, 3)], not parts, order


def is_better(found, current):
    ranks = version_rank(found[0]), version_rank(current[0])
    if None not in ranks and ranks[0] != ranks[1]:
        return ranks[0] > ranks[1]
    return found[1] > current[1]


def best(plugins):
    winner = None
    for plugin in filter(None, plugins):
        if winner is None or is_better(plugin, winner):
            winner = plugin
    return winner


def manifest(path):
    version = filled(read_object(path).get("version"))
    return (version, changed_at(path)) if version else None


def newest_manifest(*patterns):
    return best(manifest(path) for pattern in patterns for path in glob.glob(expand(pattern)))


def installations(entries, default_time=""):
    for entry in entries if isinstance(entries, list) else [entries]:
        version = filled(entry.get("version")) if isinstance(entry, dict) else None
        if version:
            yield version, str(entry.get("lastUpdated") or entry.get("installedAt") or default_time)


def claude_registry():
    plugins = read_object("~/.claude/plugins/installed_plugins.json").get("plugins")
    entries = plugins.get("quorindale-memory@quorindale") if isinstance(plugins, dict) else None
    # The latest installation is the active one, even if it was a downgrade.
    return max(installations(entries), key=lambda plugin: plugin[1], default=None)


def qoder_registries():
    found = []
    for root in ("~/.qoder", "~/.qoder-cn"):
        path = root + "/plugins/installed_plugins_v2.json"
        document = read_object(path)
        plugins = document.get("plugins")
        for name, entries in (plugins if isinstance(plugins, dict) else document).items():
            if "quorindale" in name.lower():
                found += installations(entries, changed_at(path))
    return best(found)


def integration_record(name):
    path = "%s/%s/integration.json" % (INTEGRATIONS, name)
    record = read_object(path)
    version = filled(record.get("version")) or filled(record.get("pluginVersion"))
    if version:
        return version, str(record.get("updatedAt") or record.get("installedAt") or changed_at(path))
    return manifest("%s/%s/plugin.json" % (INTEGRATIONS, name))


def marked_version(path):
    match = INTEGRATION_VER_RE.search(read_text(path, MARKED_CHARACTERS) or "")
    return (match.group(1), changed_at(path)) if match else None


def dsh_dependency(profile):
    path = "~/.dsh/profiles/%s/package.json" % profile
    dependencies = read_object(path).get("dependencies")
    wanted = dependencies.get("@quorindale/dsh-memory-plugin") if isinstance(dependencies, dict) else None
    version = filled(re.sub(r"^\D+", "", wanted)) if isinstance(wanted, str) else None
    return (version, changed_at(path)) if version else None


def dsh_profile(profile):
    folder = "~/.dsh/profiles/%s/node_modules/@quorindale/dsh-memory-plugin" % profile
    return manifest(folder + "/package.json") or dsh_dependency(profile)


def cached_plugin(root, name, *more):
    folder = root + "/plugins/cache/quorindale"
    return newest_manifest("%s/*/%s" % (folder, name), "%s/*/*/%s" % (folder, name), *more)


def codex_cache(root, *more):
    return cached_plugin(root, ".codex-plugin/plugin.json", *more) or cached_plugin(root, "package.json")


def antigravity_plugin():
    folder = "~/.gemini/config/plugins/quorindale-memory"
    return (
        manifest(folder + "/plugin.json")
        or marked_version(folder + "/mcp_config.json")
        or marked_version(folder + "/hooks.json")
        or marked_version("~/.gemini/config/mcp_config.json")
    )


OWN_SOURCES = {
    "antigravity": antigravity_plugin,
    "codebuddy": lambda: manifest(
        INTEGRATIONS + "/codebuddy/marketplace/quorindale-memory/.codebuddy-plugin/plugin.json"
    )
    or cached_plugin("~/.codebuddy", ".codebuddy-plugin/plugin.json"),
    "codex": lambda: codex_cache("~/.codex", "~/.codex/plugins/quorindale*/plugin.json"),
    "dsh": lambda: dsh_profile("web"),
    "dsh-desktop": lambda: dsh_profile("desktop"),
    "kimicode": lambda: manifest("~/.kimi-code/plugins/managed/quorindale-memory/kimi.plugin.json"),
    "mosk-cli": lambda: codex_cache("~/.mosk"),
    "opencode": lambda: manifest("~/.config/opencode/plugins/quorindale/package.json"),
    "pi": lambda: manifest("~/.pi/agent/extensions/quorindale/package.json"),
    "qoder": lambda: qoder_registries()
    or manifest(INTEGRATIONS + "/qoder/marketplace/quorindale-memory/.qoder-plugin/plugin.json"),
}


def installed_version(agent_id):
    plugin = claude_registry() if agent_id == "claude-code" else None
    for name in ("mosk", "mosk-cn") if agent_id == "mosk" else (agent_id,):
        plugin = plugin or integration_record(name)
    plugin = plugin or OWN_SOURCES.get(agent_id, lambda: None)()
    return plugin[0] if plugin else None
