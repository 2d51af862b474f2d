// The framework logs directly to stdout, which would be shown for passing tests too.
process.stdout.write = (/** @type {string | Uint8Array} */ text) => {
  console.log(String(text).trimEnd());
  return true;
};
