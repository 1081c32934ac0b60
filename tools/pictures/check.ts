// Finds the picture paths that sources can ask for and that have no picture.

import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import ts from 'typescript';
import { themes } from './colours';
import { picturePaths } from './table';

interface Missing {
  file: string;
  line: number;
  /** As the source has it; "*" stands for what only the running app knows. */
  path: string;
}

const project = join(dirname(fileURLToPath(import.meta.url)), '../..');
/** A name and a picture's ending; the ending alone says nothing. */
const image = /[\w*]\.(png|gif)$/;
const anything = '*';
const paths = picturePaths();
const known = new Set(paths);

/** Every text that an expression can come to. */
function texts(node: ts.Expression): string[] {
  // Tables of device buttons name them without folder and ending.
  if (ts.isStringLiteralLike(node)) return [/^btn_\w+$/.test(node.text) ? `buttons/${node.text}.png` : node.text];
  if (ts.isParenthesizedExpression(node) || ts.isAsExpression(node)) return texts(node.expression);
  if (ts.isConditionalExpression(node)) return [...texts(node.whenTrue), ...texts(node.whenFalse)];
  if (ts.isTemplateExpression(node))
    return node.templateSpans.reduce(
      (starts, span) => joined(joined(starts, texts(span.expression)), [span.literal.text]),
      [node.head.text],
    );
  if (ts.isBinaryExpression(node)) {
    const { kind } = node.operatorToken;
    if (kind === ts.SyntaxKind.PlusToken) return joined(texts(node.left), texts(node.right));
    if (kind === ts.SyntaxKind.QuestionQuestionToken || kind === ts.SyntaxKind.BarBarToken)
      return [...texts(node.left), ...texts(node.right)];
  }
  return [anything];
}

const joined = (starts: string[], ends: string[]): string[] =>
  starts.flatMap((start) => ends.map((end) => start + end));

/** The same text with the placeholders of the language tables and formats as unknowns. */
const open = (text: string): string => text.replace(/\{\w*\}|%s/g, anything);

export function hasPicture(asked: string): boolean {
  const themed = new RegExp(`^.*images/(${Object.keys(themes).join('|')}|\\*)/`);
  const path = open(asked)
    .replace(themed, '')
    // The address of a product's picture names no theme.
    .replace(/^.*images\/(?=vendors\/)/, '')
    .replace(/^.*images\//, './images/');
  if (known.has(path)) return true;
  const parts = path.split(/\*+/);
  // What is only the end of a path ("/off.png", "off.png") will be joined to a folder elsewhere.
  const isEnd = parts.length === 1 && path.lastIndexOf('/') <= 0;
  const pattern = new RegExp(isEnd ? `(^|/)${escaped(path.replace('/', ''))}$` : `^${parts.map(escaped).join('.+')}$`);
  return paths.some((picture) => pattern.test(picture));
}

const escaped = (text: string): string => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

function inScript(file: string, source: string): Missing[] {
  const tree = ts.createSourceFile(file, source, ts.ScriptTarget.Latest);
  const found: Missing[] = [];
  const visit = (node: ts.Node): void => {
    const isText = ts.isStringLiteralLike(node) || ts.isTemplateExpression(node) || ts.isBinaryExpression(node);
    const asked = isText ? texts(node).filter((text) => image.test(text)) : [];
    for (const path of asked) {
      if (path.includes('://') || hasPicture(path)) continue;
      found.push({ file, line: tree.getLineAndCharacterOfPosition(node.getStart(tree)).line + 1, path });
    }
    // The parts of a joined path mean nothing on their own.
    if (!asked.length) ts.forEachChild(node, visit);
  };
  visit(tree);
  return found;
}

/** Styles, pages and tables: every word that ends like a picture. */
function inText(file: string, source: string): Missing[] {
  return source
    .split('\n')
    .flatMap((text, i) =>
      [...text.matchAll(/[\w./{}-]+\.(?:png|gif)\b/g)]
        .filter(([path]) => !text.includes(`//${path}`) && !hasPicture(path))
        .map(([path]) => ({ file, line: i + 1, path })),
    );
}

export const missingIn = (file: string, source: string): Missing[] =>
  file.endsWith('.ts') ? inScript(file, source) : inText(file, source);

/** Looks through the app's sources; the build fails when this isn't empty. */
export function missingPictures(folders = ['www/script', 'www/app']): Missing[] {
  return folders.flatMap((folder) =>
    readdirSync(join(project, folder), { recursive: true })
      .map((file) => join(folder, String(file)))
      .filter((file) => /\.(ts|css|html|json)$/.test(file) && !file.endsWith('.test.ts'))
      .flatMap((file) => missingIn(file, readFileSync(join(project, file), 'utf8'))),
  );
}
