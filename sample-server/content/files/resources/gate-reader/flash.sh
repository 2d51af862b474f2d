#!/usr/bin/env bash
# Writes a reader image to every gate of one pier, one after another: a pier never has all gates down.
set -euo pipefail

pier=${1:?usage: flash.sh PIER IMAGE}
image=${2:?usage: flash.sh PIER IMAGE}

for gate in $(jq -r --arg pier "$pier" '.piers[] | select(.id == $pier) | .gates[]' piers.json); do
  echo "$gate: writing $(basename "$image")"
  scp -q "$image" "$gate:/opt/reader/next.img"
  ssh "$gate" 'sudo reader-update /opt/reader/next.img && sudo systemctl restart reader'
  until ssh "$gate" 'curl -fs localhost:9100/ready' >/dev/null; do sleep 2; done
done
