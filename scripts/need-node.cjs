// Runs before each command, in syntax that any Node.js knows: the commands themselves are too new for an old one.
var present = process.versions.node.split('.').map(Number);
var needed = require('../package.json').engines.node.match(/\d+\.\d+/g);

// Each release is enough for those of the same number, and the last one for all that came later.
var isNewEnough = needed.some(function (release, index) {
  var parts = release.split('.').map(Number);
  if (present[0] === parts[0]) return present[1] >= parts[1];
  return present[0] > parts[0] && index === needed.length - 1;
});

if (!isNewEnough) {
  console.error(
    'This needs Node.js ' + needed.join(', ') + ' or later, and here is ' + process.versions.node + '.',
  );
  process.exit(1);
}
