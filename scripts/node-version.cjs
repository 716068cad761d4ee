// Stops with a message if Node.js is too old. Loaded before anything else, and written so that very old versions can
// run it.
const [major, minor] = process.versions.node.split('.').map(Number);
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`Vorn needs Node.js 20.19 or newer, and this is ${process.versions.node}: https://nodejs.org`);
  process.exit(1);
}
