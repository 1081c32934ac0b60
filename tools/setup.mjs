/** Makes a fresh computer ready: checks Node, installs the packages, and with --browser finds or installs a Chromium. */
import { spawnSync } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findChromium } from './chromium.mjs';

const ROOT = dirname(dirname(fileURLToPath(import.meta.url)));
const OLDEST_NODE = [20, 19];

function stop(message) {
  console.error(message);
  process.exit(1);
}

function run(program, ...args) {
  const { status } = spawnSync(program, args, { cwd: ROOT, stdio: 'inherit', shell: process.platform === 'win32' });
  return status === 0;
}

function checkNode() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major > OLDEST_NODE[0] || (major === OLDEST_NODE[0] && minor >= OLDEST_NODE[1])) return;
  const needed = OLDEST_NODE.join('.');
  stop(
    `This needs Node ${needed} or newer, and this is ${process.version}. Install it from https://nodejs.org and try again.`,
  );
}

/** npm writes its own note into the folder at the end of each installation. */
function installPackages() {
  const installed = join(ROOT, 'node_modules', '.package-lock.json');
  if (existsSync(installed) && statSync(installed).mtimeMs >= statSync(join(ROOT, 'package-lock.json')).mtimeMs) return;
  console.log('Installing the packages …');
  if (!run('npm', 'ci'))
    stop('The packages could not be installed. Check the connection to the internet and try again.');
}

function provideBrowser() {
  if (process.env.CHROMIUM && !existsSync(process.env.CHROMIUM)) {
    stop(`The setting CHROMIUM names no program: ${process.env.CHROMIUM}`);
  }
  if (findChromium()) return;
  const asRoot = rootPrefix();
  if (asRoot) {
    console.log('Installing Chromium for the browser tests …');
    run(...asRoot, 'apt-get', 'update');
    run(...asRoot, 'apt-get', 'install', '--yes', 'chromium');
  }
  if (!findChromium()) {
    stop('The tests need a browser. Install Chromium, Chrome or Edge, or set CHROMIUM to the path of its program.');
  }
}

/** How to run a command as root on a system with Debian's packages; null where that isn't possible without asking. */
function rootPrefix() {
  const works = (program, ...args) => spawnSync(program, args, { stdio: 'ignore' }).status === 0;
  if (!works('apt-get', '--version')) return null;
  if (process.getuid() === 0) return ['env', 'DEBIAN_FRONTEND=noninteractive'];
  return works('sudo', '-n', 'true') ? ['sudo', '-n', 'env', 'DEBIAN_FRONTEND=noninteractive'] : null;
}

checkNode();
installPackages();
if (process.argv.includes('--browser')) provideBrowser();
