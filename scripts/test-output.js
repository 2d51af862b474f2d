// The framework writes its log past the console, where it would show for tests that pass, too.
process.stdout.write = (/** @type {string | Uint8Array} */ text) => {
  console.log(String(text).trimEnd());
  return true;
};
