/** Runs all checks and tests, side by side where they don't need each other, and reports briefly. */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { rmSync } from 'node:fs';
import { mkdtemp, readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { interrupted } from '../shell/ending';

const ROOT = fileURLToPath(new URL('..', import.meta.url));
const { scripts } = JSON.parse(await readFile(join(ROOT, 'package.json'), 'utf8')) as {
  scripts: Record<string, string>;
};
const results = await mkdtemp(join(tmpdir(), 'test-results-'));
const env = {
  ...process.env,
  PATH: join(ROOT, 'node_modules', '.bin') + delimiter + process.env.PATH,
  FORCE_COLOR: '0',
};

const failures: string[] = [];
const count = { passed: 0, failed: 0 };

/** Each step is a group of processes, which ends as a whole. */
const HAS_GROUPS = process.platform !== 'win32';
const running = new Set<ChildProcess>();
process.once('exit', () => {
  rmSync(results, { recursive: true, force: true });
  for (const { pid } of running) if (HAS_GROUPS && pid) endGroup(pid);
});
void interrupted().then(() => process.exit(1));

function endGroup(pid: number): void {
  try {
    process.kill(-pid, 'SIGTERM');
  } catch {
    // It has just ended by itself.
  }
}

async function step(name: string, command: string): Promise<boolean> {
  const start = Date.now();
  const child = spawn(command, {
    cwd: ROOT,
    env,
    shell: true,
    stdio: ['ignore', 'pipe', 'pipe'],
    detached: HAS_GROUPS,
  });
  running.add(child);
  let output = '';
  for (const stream of [child.stdout, child.stderr]) {
    stream.setEncoding('utf8').on('data', (text: string) => {
      output += text;
    });
  }
  const [code] = await once(child, 'close');
  running.delete(child);
  const seconds = ((Date.now() - start) / 1000).toFixed(1).padStart(6);
  console.log(`${code === 0 ? 'ok    ' : 'FAILED'} ${seconds} s  ${name}`);
  if (code !== 0) failures.push(`\n──── ${name}: ${command}\n${output}`);
  return code === 0;
}

const partsOf = (script: string): string[] => scripts[script]!.split(' && ').slice(1);

/** Runs a script of Vitest and adds up its tests. */
async function tests(name: string, script: string): Promise<void> {
  const file = join(results, `${script}.json`);
  const reporters = `--reporter=default --reporter=json --outputFile.json="${file}"`;
  await step(name, `${partsOf(script)[0]} ${reporters}`);
  const report = await readFile(file, 'utf8').then(JSON.parse, () => ({}));
  count.passed += report.numPassedTests ?? 0;
  count.failed += report.numFailedTests ?? 0;
}

/** The parts of the script "check" are steps of their own. The first one of each script installs what is missing. */
const checks = partsOf('check').map((command) => step(command.split(' ')[0]!, command));
const build = step('build', scripts.build!);
const unit = tests('unit tests', 'unit');
await Promise.all([...checks, unit]);
// The browser tests need the build, and a computer that isn't busy with something else.
if (await build) await tests('browser tests', 'e2e');

for (const failure of failures) console.log(failure);
console.log(`\n${count.passed} passed, ${count.failed} failed`);
process.exitCode = failures.length > 0 ? 1 : 0;
