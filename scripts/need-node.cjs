// Runs before each command, in syntax that any Node.js knows: the commands themselves are too new for an old one.
var needed = /\d+\.\d+/.exec(require('../package.json').engines.node)[0].split('.');
var present = process.versions.node.split('.');

if (present[0] - needed[0] < 0 || (present[0] === needed[0] && present[1] - needed[1] < 0)) {
  console.error(
    'This needs Node.js ' + needed.join('.') + ' or later, and here is ' + process.versions.node + '.',
  );
  process.exit(1);
}
