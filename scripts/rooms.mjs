import path from 'node:path';

const FRAMEWORK = /^(vue|pinia)$/;
const SYSTEM = /^(electron|node:.*|fs|path|os|crypto)$/;

/**
 * Who may import whom: [files, folders that they may reach, packages that they may not, why]. The first
 * row that fits a file counts; "*" is any one folder, in the second column that of the file.
 */
const ROOMS = [
  ['common/', ['common/'], [FRAMEWORK, SYSTEM], 'common/ is pure TypeScript.'],
  [
    'main/shared/',
    ['main/shared/', 'common/'],
    [FRAMEWORK],
    'main/shared/ stands under every subsystem.',
  ],
  [
    'main/(shell/|ipc/|index)',
    ['main/', 'common/'],
    [FRAMEWORK],
    'The main process reaches pages through the bridge alone.',
  ],
  [
    'main/*/',
    ['main/(?!shell/|ipc/)', 'common/'],
    [FRAMEWORK],
    'The shell and main/ipc/ stand above the subsystems and hand them what they need.',
  ],
  ['preload/', ['preload/', 'common/'], [FRAMEWORK], 'preload/ gives pages their bridge.'],
  [
    'renderer/shared/',
    ['renderer/shared/', 'common/'],
    [SYSTEM],
    'renderer/shared/ stands under every page.',
  ],
  [
    'renderer/*/',
    ['renderer/*/', 'renderer/shared/', 'common/'],
    [SYSTEM],
    'Pages share through renderer/shared/, and reach the main process through window.desktop.',
  ],
  [
    'dev/(desktop|site)/',
    ['dev/', 'scripts/', 'package.json'],
    [],
    'The development desktop and the local site know nothing of the app.',
  ],
].map(([files, reach, packages, reason]) => ({
  files: new RegExp(`^${files.replace('*', '([^/]+)')}`),
  reach,
  packages,
  reason,
}));

const ALIASES = { '@shared/': 'renderer/shared/', '@': '' };

/** The path from the root that an import leads to; null for a package. */
function targetOf(file, source) {
  if (source.startsWith('.')) return path.posix.join(path.posix.dirname(file), source);
  const alias = /^@(common|main|preload|shared|dev)\//.test(source)
    ? Object.keys(ALIASES).find((start) => source.startsWith(start))
    : undefined;
  return alias === undefined ? null : ALIASES[alias] + source.slice(alias.length);
}

/** Why the file may not import this; undefined when it may. */
export function objectionTo(file, source) {
  const room = ROOMS.find(({ files }) => files.test(file));
  if (!room) return undefined;
  const [, folder = ''] = room.files.exec(file) ?? [];
  const target = targetOf(file, source);
  const isAllowed =
    target === null
      ? !room.packages.some((never) => never.test(source))
      : room.reach.some((start) => new RegExp(`^${start.replace('*', folder)}`).test(target));
  return isAllowed ? undefined : room.reason;
}

/** Follows every way to import, types and `import()` included, wherever its path leads. */
export const rooms = {
  meta: { type: 'problem', schema: [], messages: { stranger: 'Not from here: {{reason}}' } },
  create(context) {
    const file = path.relative(context.cwd, context.filename).split(path.sep).join('/');
    const check = (node) => {
      const source = node.source?.value ?? node.argument?.literal?.value;
      const reason = typeof source === 'string' ? objectionTo(file, source) : undefined;
      if (reason) context.report({ node, messageId: 'stranger', data: { reason } });
    };
    return {
      ImportDeclaration: check,
      ImportExpression: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
      TSImportType: check,
    };
  },
};
