# Downloads the product's install script, verifies it and runs it for one agent, on this machine or over SSH.
# Its arguments are the directories in which the agent was found. The client prepends these variables:
#   harness base_url api_key           arguments for the install script
#   script_urls script_sha256          its URLs and expected digest
#   node_major node_minor node_patch   the minimum Node.js version
#   any_command all_tools              programs that the installation needs, separated by blanks
#   node_manager_dirs tool_dirs        where users install programs, below their home directory
#   mac_app_dirs                       and in the applications of macOS
set -euo pipefail
# Disable globbing: the strings that we split are never file patterns.
set -f

# The shell reads this script from standard input, so child processes must not inherit it.
exec </dev/null

export NONINTERACTIVE=1
if [ -n "${HOME:-}" ]; then
  export QUORINDALE_HOME="${QUORINDALE_HOME:-$HOME/.quorindale}"
  export QUORINDALE_CLI_CONFIG_FILE="${QUORINDALE_CLI_CONFIG_FILE:-$QUORINDALE_HOME/kxcli.conf}"
fi

# User directories come before system ones. Each list begins with ":" or is empty.
user_path=''
shared_path=''
system_path=''

is_new() { # directory, list of the known ones
  [ -n "$1" ] && [ -d "$1" ] && case "$2:" in *":$1:"*) false ;; esac
}

add_user_directories() {
  local directory
  for directory in "$@"; do
    if is_new "$directory" "$user_path"; then user_path="$user_path:$directory"; fi
  done
}

add_home_directories() {
  local directory
  for directory in "$@"; do add_user_directories "$HOME/$directory"; done
}

add_path() { # directories joined by ":"
  local directory IFS=:
  for directory in $1; do
    case "$directory" in
      /usr/bin | /bin | /usr/sbin | /sbin)
        if is_new "$directory" "$user_path$shared_path$system_path"; then
          system_path="$system_path:$directory"
        fi
        ;;
      /opt/homebrew/bin | /opt/homebrew/sbin | /usr/local/bin | /usr/local/sbin)
        if is_new "$directory" "$user_path$shared_path"; then
          shared_path="$shared_path:$directory"
        fi
        ;;
      *) add_user_directories "$directory" ;;
    esac
  done
}

apply_path() {
  local directories="$user_path$shared_path$system_path"
  if [ -n "$directories" ]; then export PATH="${directories#:}"; fi
}

is_new_enough() { # path of a node program
  local version major minor patch
  if [ ! -f "$1" ] || [ ! -x "$1" ]; then return 1; fi
  version=$("$1" -v 2>/dev/null) || return 1
  version=${version#[vV]}
  IFS=. read -r major minor patch _ <<<"${version%%[-+]*}"
  case "$major" in '' | *[!0-9]*) return 1 ;; esac
  case "$minor" in '' | *[!0-9]*) minor=0 ;; esac
  case "$patch" in '' | *[!0-9]*) patch=0 ;; esac
  if [ "$major" -ne "$node_major" ]; then
    [ "$major" -gt "$node_major" ]
  elif [ "$minor" -ne "$node_minor" ]; then
    [ "$minor" -gt "$node_minor" ]
  else
    [ "$patch" -ge "$node_patch" ]
  fi
}

has_node() {
  is_new_enough "$(command -v node || true)"
}

has_any_command() {
  local name
  for name in $any_command; do
    if command -v "$name" >/dev/null; then return 0; fi
  done
  [ -z "$any_command" ]
}

has_all_tools() {
  local name
  for name in $all_tools; do
    command -v "$name" >/dev/null || return 1
  done
}

has_everything() {
  has_node && has_any_command && has_all_tools
}

# The highest version first.
list_nvm_versions() {
  local directory
  set +f
  for directory in "${HOME:-}"/.nvm/versions/node/*/bin; do
    if [ ! -d "$directory" ]; then continue; fi
    directory=${directory%/bin}
    echo "${directory##*/}"
  done | awk '{
    numbers = $0
    gsub(/[^0-9]+/, " ", numbers)
    split(numbers, part, " ")
    printf "%08d%08d%08d/%s\n", part[1], part[2], part[3], $0
  }' | LC_ALL=C sort -r | cut -d / -f 2
}

add_path "$PATH"
add_user_directories "$@"
if [ -n "${HOME:-}" ]; then
  add_home_directories "${node_manager_dirs[@]}"
  for version in $(list_nvm_versions); do
    add_user_directories "$HOME/.nvm/versions/node/$version/bin"
  done
  add_home_directories "${tool_dirs[@]}"
fi
add_user_directories "${mac_app_dirs[@]}"
add_path '/opt/homebrew/bin:/opt/homebrew/sbin:/usr/local/bin:/usr/local/sbin:/usr/bin:/bin:/usr/sbin:/sbin'
apply_path

# The login shell's PATH may have more directories.
if ! has_everything; then
  for shell in "${SHELL:-}" /bin/zsh /bin/bash; do
    if [ ! -x "$shell" ]; then continue; fi
    # shellcheck disable=SC2016
    output=$("$shell" -lc 'printf "%s%s%s" __KX_PATH_START__ "$PATH" __KX_PATH_END__' 2>/dev/null) || true
    case "$output" in *__KX_PATH_START__*__KX_PATH_END__*) ;; *) continue ;; esac
    output=${output#*__KX_PATH_START__}
    add_path "${output%%__KX_PATH_END__*}"
    apply_path
    if has_everything; then break; fi
  done
fi

# An old Node.js may hide a newer one.
if ! has_node; then
  IFS=:
  for directory in $PATH; do
    if is_new_enough "$directory/node"; then
      PATH="$directory:$PATH"
      break
    fi
  done
  unset IFS
fi

script=$(mktemp)
trap 'rm -f "$script"' EXIT

is_downloaded=''
for url in "${script_urls[@]}"; do
  if curl -fsSL --connect-timeout 15 -m 60 "$url" >"$script"; then
    is_downloaded=1
    break
  fi
done
if [ -z "$is_downloaded" ]; then
  echo 'Failed_to_download_Quorindale_installer' >&2
  exit 1
fi

digest() {
  if command -v sha256sum >/dev/null; then
    sha256sum
  elif command -v shasum >/dev/null; then
    shasum -a 256
  else
    openssl dgst -sha256 -r
  fi
}
actual=$(digest <"$script") || true
if [ "${actual%% *}" != "$script_sha256" ]; then
  echo 'xx 安装脚本未通过校验，已停止且没有运行' >&2
  exit 1
fi

if [ -n "${KX_RUN_FOLDER:-}" ] && [ -e "$KX_RUN_FOLDER/cancelled" ]; then
  echo 'xx 已取消，没有运行安装脚本' >&2
  exit 1
fi

# The shell itself writes the arguments, so the API key appears on no command line. Only the installer's
# status counts, since it may exit without reading all of its input.
set +o pipefail
{
  printf 'set -- --yes --harness %q --url %q --api-key %q\n' "$harness" "$base_url" "$api_key"
  cat "$script"
} | bash -s
