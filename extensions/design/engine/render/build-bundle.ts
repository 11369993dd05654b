import { existsSync, realpathSync } from 'node:fs'
import { join } from 'node:path'
import type { BuildFailure, Message } from 'esbuild'
import { messageOf, present } from '#packages/contracts'
import { bundled } from '#packages/engine'
import { type Family, splitFile } from '#packages/parts/src/design/devices.ts'
import { Clock } from '#packages/store'
import { screensFiles } from '../folder/screens-files.ts'
import { componentFiles } from '../folder/sources.ts'
import type { ScreenFiles } from '../types/folder.ts'
import type { BuildProblem, ScreenBundle } from '../types/rendering.ts'
import { designImports } from './design-imports.ts'

const PICTURES_AND_FONTS = ['.png', '.jpg', '.jpeg', '.svg', '.webp', '.woff2', '.woff', '.ttf']

/** Of one problem. */
const MOST_LETTERS = 1000

/**
 * One script and one style sheet of a family’s screens and components, or of one screen alone. It
 * runs nothing of them. Of what doesn’t build, `problems` is what the bundler found in the
 * design; without them the bundler itself broke.
 */
export async function buildBundle(
  dir: string,
  key: string,
  family: Family,
  only?: string,
): Promise<ScreenBundle> {
  const screens = screensFiles(dir).filter(
    ({ id, shared, own }) => (shared || own[family]) && (!only || id === only),
  )
  const components = only ? [] : componentsOn(dir, family)
  const bundle: ScreenBundle = present({
    key,
    family,
    js: '',
    css: '',
    screens: screens.map(({ id }) => id),
    components,
    ms: 0,
    only,
  })

  if (!existsSync(dir)) {
    const error = 'The design’s folder isn’t there.'
    return { ...bundle, error, problems: [{ text: error }] }
  }
  const began = Clock.now()
  // Places in its files are told from the folder’s real path on.
  const root = realpathSync.native(dir)
  try {
    const built = await bundled({
      stdin: {
        contents: entry(screens, components),
        resolveDir: root,
        sourcefile: 'design-entry.js',
      },
      absWorkingDir: root,
      outdir: join(root, '.design/out'),
      plugins: [designImports(root)],
      // Each element then knows its place in the source.
      jsx: 'automatic',
      jsxDev: true,
      resolveExtensions: [
        `.${family}.tsx`,
        `.${family}.ts`,
        '.tsx',
        '.ts',
        '.jsx',
        '.js',
        '.css',
        '.json',
      ],
      loader: Object.fromEntries(PICTURES_AND_FONTS.map((ending) => [ending, 'dataurl'])),
      define: { 'process.env.NODE_ENV': '"production"' },
    })
    return { ...bundle, ...built, ms: Clock.now() - began }
  } catch (failure) {
    const problems = (failure as Partial<BuildFailure>).errors?.map(buildProblem)
    const error = problems?.slice(0, 3).map(problemLine).join('\n') ?? messageOf(failure)
    return present({ ...bundle, ms: Clock.now() - began, error, problems })
  }
}

/** Such as "src/screens/Home.tsx:12: Unexpected end of file". */
export function problemLine({ file, line, text }: BuildProblem): string {
  return file ? `${file}:${line}: ${text}` : text
}

function buildProblem({ text: said, location }: Message): BuildProblem {
  // It quotes the source, which may be anything.
  const text = said.slice(0, MOST_LETTERS)
  if (!location) return { text }
  return { file: location.file.replace(/^.*?(?=src\/)/, ''), line: location.line, text }
}

/** The names of a family’s components, sorted. */
function componentsOn(dir: string, family: Family): string[] {
  const names = componentFiles(dir).flatMap((file) => {
    const { base, family: its } = splitFile(file)
    return /^[A-Z]\w*$/.test(base) && (!its || its === family) ? [base] : []
  })
  return [...new Set(names)].sort()
}

/** Without endings: each import finds the family’s own file before the shared one. */
function entry(screens: ScreenFiles[], components: string[]): string {
  const imports = [
    ...screens.map(({ base }, n) => `import * as S${n} from ${jsString(`./src/screens/${base}`)}`),
    ...components.map((name, n) => `import * as C${n} from './src/components/${name}'`),
  ]
  const byId = screens.map(({ id }, n) => `[${jsString(id)}]: S${n}`)
  const byName = components.map((name, n) => `${name}: C${n}`)
  return `${imports.join('\n')}
globalThis.__S = { screens: { ${byId.join(', ')} }, components: { ${byName.join(', ')} } }`
}

const jsString = (text: string) => JSON.stringify(text)
