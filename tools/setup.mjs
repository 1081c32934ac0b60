/**
 * Makes a fresh computer ready and then runs a script: `node tools/setup.mjs [--browser] [FILE [arguments]]`. It checks
 * Node, installs the packages, and with --browser finds or installs a Chromium. The script runs in this very process,
 * so that it hears of it when npm is ended.
 */
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { findChromium } from './chromium.mjs';
import { isComplete } from './packages.mjs';

const ROOT = dirname(dirname(fileURLToPath(import.meta.url)));

function stop(message) {
  console.error(message);
  process.exit(1);
}

function run(program, ...args) {
  const { status } = spawnSync(program, args, { cwd: ROOT, stdio: 'inherit' });
  return status === 0;
}

/** The versions stand in package.json, such as "^20.19 || >=24". */
function checkNode() {
  const { engines } = JSON.parse(readFileSync(join(ROOT, 'package.json'), 'utf8'));
  const [major, minor] = process.versions.node.split('.').map(Number);
  const ranges = [...engines.node.matchAll(/(\^|>=)(\d+)(?:\.(\d+))?/g)].map(([, sign, ...oldest]) => ({
    isOpen: sign === '>=',
    name: oldest.filter(Boolean).join('.'),
    oldest: oldest.map((part) => Number(part ?? 0)),
  }));
  const fits = ({ isOpen, oldest }) => (major === oldest[0] ? minor >= oldest[1] : isOpen && major > oldest[0]);
  if (ranges.some(fits)) return;
  const needed = ranges.map(({ name }) => name).join(', ');
  stop(`This needs Node ${needed} or newer, and this is ${process.version}. Install it from https://nodejs.org.`);
}

/** What npm's commonest errors mean: the reasons that npm itself gives are often wrong. */
const CAUSES = {
  EACCES: 'npm may not write',
  EPERM: 'npm may not write',
  EROFS: 'npm can only read',
  ENOSPC: 'the disk is full',
  ENOTFOUND: 'there is no connection to the internet',
  EAI_AGAIN: 'there is no connection to the internet',
  ECONNREFUSED: 'the package registry refuses the connection',
  ECONNRESET: 'the connection to the internet broke off',
  ETIMEDOUT: 'the connection to the internet is too slow',
};

/** Whatever npm is set to leave out: the app is built here, so it needs the tools too. */
function installPackages() {
  if (isComplete(ROOT)) return;
  console.log('Installing the packages …');
  const { status, stderr } = spawnSync('npm ci --include=dev --include=optional', {
    cwd: ROOT,
    stdio: ['ignore', 'inherit', 'pipe'],
    encoding: 'utf8',
    shell: true,
  });
  // Without a connection some versions break off, and call that a success or a fault of their own.
  const brokeOff = /Exit handler never called/.test(stderr);
  if (status === 0 && !brokeOff) return;
  console.error(stderr ?? '');
  const told = (name) => new RegExp(`^npm (?:error|ERR!) ${name} (.+)$`, 'm').exec(stderr)?.[1];
  const cause = brokeOff ? 'there may be no connection to the internet' : CAUSES[told('code')];
  const place = told('syscall') && told('path');
  stop(`The packages could not be installed: ${cause ? [cause, place].filter(Boolean).join(' at ') : 'see above'}.`);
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

const [node, , ...rest] = process.argv;
const needsBrowser = rest[0] === '--browser';
const [file, ...args] = needsBrowser ? rest.slice(1) : rest;
checkNode();
installPackages();
if (needsBrowser) provideBrowser();
if (file) {
  process.argv = [node, resolve(ROOT, file), ...args];
  // What the app shares with its home looks for a page's storage, and newer versions of Node have one that only warns.
  delete globalThis.localStorage;
  await import('tsx');
  await import(pathToFileURL(process.argv[1]).href);
}
