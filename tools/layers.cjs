/** Which folder may import which. Layers from bottom to top; each sees itself and those below it. */
const layers = [
  ['core', 'core'],
  ['texts', 'texts'],
  ['ui', 'ui'],
  ['services', 'services'],
  ['devices', 'devices/(?:[^/]+[.]ts|classification|rows|details|settings|gateways|catalogs|kit|add)'],
  ['families', 'devices/[^/]+/'],
  ['automation, settings and pages', '(?:automation|settings|pages)'],
  ['start', '[^/]+[.]ts'],
];

const from = (path) => `^www/script/${path}`;
const above = layers.map(([name, path], index) => ({
  name: `below ${layers[index + 1]?.[0]}`,
  comment: `"${name}" knows nothing of the layers above it`,
  severity: 'error',
  // `screen-names.ts` says what each screen is opened with: it knows the types of all layers, and nothing else of them.
  from: {
    path: from(path),
    pathNot: `${from('(?:devices/index|ui/screen-names)[.]ts')}|[.]test[.]ts$|${from('gallery/')}`,
  },
  to: {
    path: layers.slice(index + 1).map(([, upper]) => from(upper)),
    // A family's folder matches the framework's broader pattern: what is below or beside is named here.
    pathNot: layers.slice(0, index + 1).map(([, lower]) => from(lower)),
  },
}));

/** @type {import('dependency-cruiser').IConfiguration} */
module.exports = {
  forbidden: [
    ...above.slice(0, -1),
    {
      name: 'modules know no screen',
      severity: 'error',
      from: { path: '^www/modules/', pathNot: '[.]test[.]ts$' },
      to: { path: '^www/script/(?!core/|texts/keys[.]ts)' },
    },
    {
      name: 'families know only the framework',
      severity: 'error',
      from: {
        path: from('devices/([^/]+)/'),
        pathNot: [from('devices/(?:classification|rows|details|settings|gateways|catalogs|kit|add)/'), '[.]test[.]ts$'],
      },
      to: {
        path: from('devices/([^/]+)/'),
        pathNot: [from('devices/(?:classification|rows|details|settings|gateways|catalogs|kit|add|$1)/')],
      },
    },
    {
      name: 'the app needs neither shell nor simulator',
      severity: 'error',
      from: { path: '^www/', pathNot: '[.]test[.]ts$|^www/script/gallery/' },
      to: { path: '^(shell|simulator|tools|e2e)/' },
    },
    {
      name: 'no circles',
      severity: 'error',
      from: {},
      to: { circular: true, viaOnly: { dependencyTypesNot: ['type-only', 'dynamic-import'] } },
    },
  ],
  options: {
    doNotFollow: { path: 'node_modules' },
    tsPreCompilationDeps: true,
    tsConfig: { fileName: 'tsconfig.json' },
    enhancedResolveOptions: { exportsFields: ['exports'], conditionNames: ['import', 'require', 'node', 'default'] },
  },
};
