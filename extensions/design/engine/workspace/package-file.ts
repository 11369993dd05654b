import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { isRecord } from '#packages/contracts'
import { writeChanged } from '../folder/write-changed.ts'
import { jsonText, recordIn } from './json-file.ts'

/*
 * The one `package.json` of all designs. The person may add to it; what it can’t read, Design leaves
 * as it is.
 */

const FILE = 'package.json'

const SCRIPTS = { dev: 'vite', build: 'vite build' }

const TOOLS = {
  '@types/react': '^19.3.0',
  '@types/react-dom': '^19.3.0',
  '@vitejs/plugin-react': '^6.1.2',
  typescript: '^7.0.2',
  vite: '^8.3.4',
}

/** A design’s own versions of these never count. */
const OWN = new Set(['react', 'react-dom', ...Object.keys(TOOLS)])

/** Brings it up to date; answers whether its text differed. React always has the app’s version. */
export function writePackage(top: string, react: string): boolean {
  const file = join(top, FILE)
  const there = recordIn(file)
  if (!there && existsSync(file)) return false
  const own = { react, 'react-dom': react }
  const about = there ?? { name: 'your-designs', private: true, type: 'module' }
  const text = jsonText({
    ...about,
    scripts: { ...SCRIPTS, ...entriesOf(about.scripts) },
    dependencies: { ...entriesOf(about.dependencies), ...own },
    devDependencies: { ...TOOLS, ...entriesOf(about.devDependencies) },
    ...(there ? {} : { design: { made: 'Design', about: 'DESIGN.md' } }),
  })
  return writeChanged(file, text)
}

/** Adds the packages that a design asks for to those of all designs; answers their names. */
export function shareDeps(top: string, design: Record<string, unknown>): string[] {
  const file = join(top, FILE)
  const there = recordIn(file)
  // Without it they would be in no list at all.
  if (!there) throw new Error(`${FILE} at the top of your designs can’t be read`)
  const lists = {
    dependencies: entriesOf(there.dependencies),
    devDependencies: entriesOf(there.devDependencies),
  }
  const added: string[] = []
  for (const kind of ['dependencies', 'devDependencies'] as const) {
    for (const [name, version] of Object.entries(entriesOf(design[kind]))) {
      const isListed = Object.values(lists).some((list) => Object.hasOwn(list, name))
      if (OWN.has(name) || isListed || typeof version !== 'string') continue
      lists[kind][name] = version
      added.push(name)
    }
  }
  if (added.length > 0) writeChanged(file, jsonText({ ...there, ...lists }))
  return added
}

function entriesOf(value: unknown): Record<string, unknown> {
  return isRecord(value) ? { ...value } : {}
}
