# Installs the memory plug-in of Quorindale for coding agents.
# Usage: install.ps1 --yes --harness claude,cli --url http://... --api-key ...
# This is the script of the sample server: the plug-ins that it writes do nothing.
$env:KX_HARNESS = ''; $env:KX_URL = ''; $env:KX_API_KEY = ''; $env:KX_LANG = 'en'
for ($i = 0; $i -lt $args.Count; $i++) {
  switch ($args[$i]) {
    '--yes' { }
    '--harness' { $i++; $env:KX_HARNESS = $args[$i] }
    '--url' { $i++; $env:KX_URL = $args[$i] }
    '--api-key' { $i++; $env:KX_API_KEY = $args[$i] }
    '--lang' { $i++; $env:KX_LANG = $args[$i] }
    default { Write-Output "xx Unknown argument: $($args[$i])"; exit 2 }
  }
}

if (-not (Get-Command node -ErrorAction SilentlyContinue)) {
  Write-Output 'xx Node.js 18 or newer was not found'
  exit 1
}

$OutputEncoding = New-Object System.Text.UTF8Encoding $false
@'
@@INSTALLER@@
'@ | node --input-type=module -
