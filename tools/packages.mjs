/** Whether the packages are there that the project names. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

/** Older and newer versions, those for another kind of computer and a part of them alone don't count. */
export function isComplete(root) {
  const wanted = packagesIn(join(root, 'package-lock.json'));
  // npm writes its own note into the folder at the end of each installation.
  const installed = packagesIn(join(root, 'node_modules', '.package-lock.json'));
  return Object.entries(wanted).every(
    ([path, { version, ...needs }]) => !path || installed[path]?.version === version || !isForHere(needs),
  );
}

function packagesIn(file) {
  try {
    return JSON.parse(readFileSync(file, 'utf8')).packages;
  } catch {
    return {};
  }
}

const isForHere = ({ os, cpu, libc }) =>
  (!os || os.includes(process.platform)) &&
  (!cpu || cpu.includes(process.arch)) &&
  (!libc || libc.includes(libraryOfSystem()));

function libraryOfSystem() {
  process.report.excludeNetwork = true;
  return process.report.getReport().header.glibcVersionRuntime ? 'glibc' : 'musl';
}
