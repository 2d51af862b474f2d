# Downloads the product's install script, verifies it and runs it for one agent.
# The client prepends these variables:
#   $harness $baseUrl $apiKey       arguments for the install script
#   $scriptUrls $scriptSha256       its URLs and expected digest
#   $extraDirectories               where the agent was found
#   $toolDirectories                where users install programs: pairs of a base directory and a path below it
$ErrorActionPreference = 'Stop'
$ProgressPreference = 'SilentlyContinue'
# The client shows the line that begins with "error:". PowerShell's own report of an error has several lines.
trap {
  [Console]::Error.WriteLine("error: $_")
  exit 1
}

# The client reads UTF-8; the system's own code page would garble what isn't English.
$utf8 = New-Object System.Text.UTF8Encoding $false
try { [Console]::OutputEncoding = $utf8 } catch { }

$directories = New-Object System.Collections.Generic.List[string]
$known = New-Object System.Collections.Generic.HashSet[string]

function Add-Directory([string] $directory) {
  $text = "$directory".Trim(' ', '"')
  if ($text -and $known.Add($text.TrimEnd('\').ToLowerInvariant())) { $directories.Add($text) }
}

function Add-ExistingDirectory([string] $directory) {
  if ($directory -and (Test-Path -LiteralPath $directory -PathType Container)) { Add-Directory $directory }
}

foreach ($directory in $extraDirectories) { Add-ExistingDirectory $directory }
foreach ($scope in 'Process', 'User', 'Machine') {
  foreach ($directory in "$([Environment]::GetEnvironmentVariable('Path', $scope))".Split(';')) {
    Add-Directory $directory
  }
}
foreach ($toolDirectory in $toolDirectories) {
  if ($toolDirectory[0]) { Add-ExistingDirectory ($toolDirectory[0] + '\' + $toolDirectory[1]) }
}
if ($directories.Count -gt 0) { $env:Path = $directories -join ';' }

# Read bytes, because PowerShell decodes a response according to the server's headers.
$bytes = $null
foreach ($url in $scriptUrls) {
  try {
    $answer = Invoke-WebRequest -UseBasicParsing -Uri $url -TimeoutSec 20
    $bytes = $answer.RawContentStream.ToArray()
    if ($bytes.Length -gt 0) { break }
  } catch { }
}
if (-not $bytes) {
  [Console]::Error.WriteLine('Failed_to_download_Quorindale_windows_installer')
  exit 1
}

$digest = [System.Security.Cryptography.SHA256]::Create().ComputeHash($bytes)
if ([BitConverter]::ToString($digest).Replace('-', '') -ne $scriptSha256) {
  [Console]::Error.WriteLine('xx 安装脚本未通过校验，已停止且没有运行')
  exit 1
}

# Run it in this process, so that the API key appears on no command line.
$installer = [scriptblock]::Create($utf8.GetString($bytes))
& $installer --yes --harness $harness --url $baseUrl --api-key $apiKey
# Exit after a success too: the client's next line reports that this script was blocked.
exit [int] $LASTEXITCODE
