#!/usr/bin/env bash
# Installs the memory plug-in of Quorindale for coding agents.
# Usage: install.sh --yes --harness claude,cli --url http://... --api-key ...
# This is the script of the sample server: the plug-ins that it writes do nothing.
set -euo pipefail

export KX_HARNESS='' KX_URL='' KX_API_KEY='' KX_LANG=en
while [ $# -gt 0 ]; do
  case "$1" in
    --yes) shift ;;
    --harness) KX_HARNESS="${2:-}"; shift 2 ;;
    --url) KX_URL="${2:-}"; shift 2 ;;
    --api-key) KX_API_KEY="${2:-}"; shift 2 ;;
    --lang) KX_LANG="${2:-}"; shift 2 ;;
    *) echo "xx Unknown argument: $1"; exit 2 ;;
  esac
done

if ! command -v node >/dev/null 2>&1; then
  echo 'xx Node.js 18 or newer was not found'
  exit 1
fi

node --input-type=module - <<'INSTALLER'
@@INSTALLER@@
INSTALLER
