# Runs an installer that outlives whoever started it, on this machine or over SSH. Its output and exit status are
# in a folder that only the user can read. The client appends a call of one of these functions.
umask 077
runs="$HOME/.quorindale/installations"
configuration="$HOME/.quorindale/kxcli.conf"

start_installation() { # id, script
  local run="$runs/$1"
  # The client repeats a start whose answer was lost.
  if [ -d "$run" ]; then return 0; fi
  mkdir -p "$runs" && mkdir "$run" && mkfifo "$run/start" || return 1
  {
    trap '' HUP
    # Nothing is changed before the files below are whole, which they may never be on a full disk.
    read -r -t 60 <>"$run/start" || exit
    # The shell itself writes the script, so the API key in it appears on no command line and in no file.
    printf '%s' "$2" | KX_RUN_FOLDER="$run" bash -s >"$run/output" 2>&1
    echo "${PIPESTATUS[1]}" >"$run/status.new" &&
      mv "$run/status.new" "$run/status"
  } </dev/null >/dev/null 2>&1 &
  if echo "$!" >"$run/process" && copy_configuration "$run"; then
    echo >"$run/start"
  else
    kill "$!"
    rm -rf "$run"
    return 1
  fi
}

copy_configuration() { # folder
  if [ -f "$configuration" ]; then cp "$configuration" "$1/configuration"; fi
}

# Prints the exit status, "running", "lost" if the process is gone without one, or "missing".
look_at_installation() { # id
  local run="$runs/$1" state=running
  if ! kill -0 "$(cat "$run/process" 2>/dev/null)" 2>/dev/null; then state=lost; fi
  if [ -f "$run/status" ]; then state=$(cat "$run/status"); fi
  if [ ! -d "$run" ]; then state=missing; fi
  printf '\n__KX_RUN__=%s\n' "$state"
  if [ "$state" != running ]; then tail -c 65536 "$run/output" 2>/dev/null; fi
  return 0
}

# An installer that is already at work is left to its end: half an installation may break the agent.
cancel_installation() { # id
  if [ -d "$runs/$1" ]; then : >"$runs/$1/cancelled"; fi
}

finish_installation() { # id, "done" or "failed"
  local run="$runs/$1"
  if [ ! -d "$run" ]; then return 0; fi
  if [ "$2" = 'done' ]; then
    : >"$runs/connected"
  elif [ "$runs/connected" -nt "$run/process" ]; then
    : # Another agent was connected meanwhile, and uses the configuration.
  elif [ -f "$run/configuration" ]; then
    cmp -s "$run/configuration" "$configuration" ||
      cat "$run/configuration" >"$configuration" ||
      # A full disk still has room for another name.
      mv -f "$run/configuration" "$configuration" ||
      return 1
  else
    rm -f "$configuration"
  fi
  rm -rf "$run"
}
