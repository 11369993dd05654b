import type { FileSettings } from '../engine/types/catalogue.ts'

/** What each tool does with files, by the tool’s id; "terminal" among them. */
export const FILE_SETTINGS: Record<string, FileSettings> = {
  terminal: {
    opens: ['.sh'],
    lang: 'shell',
    execute: ['sh', '<file>'],
    by: 'console',
  },
  python: {
    opens: ['.py'],
    lang: 'python',
    execute: ['uv', 'run', '<file>'],
    failed: 'traceback',
  },
  node: {
    opens: ['.js', '.mjs', '.cjs', '.ts', '.mts', '.cts'],
    lang: 'javascript',
    execute: ['node', '<file>'],
    failed: 'stack',
  },
  sqlite: {
    opens: ['.sql'],
    lang: 'sql',
    execute: ['.read', '<file>'],
    by: 'console',
  },
}
