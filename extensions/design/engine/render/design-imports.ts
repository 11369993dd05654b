import { realpathSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { relative, resolve, sep } from 'node:path'
import type { OnResolveArgs, OnResolveResult, Plugin } from 'esbuild'
import { within } from '#packages/os'
import { pageScript } from './runtimes.ts'

/** What a design imports of React comes from where it runs: a context here, or a page. */
const SHARED = new Map([
  ['react', () => 'module.exports = globalThis.__R.React'],
  ['react/jsx-runtime', () => pageScript('jsx.js')],
  ['react/jsx-dev-runtime', () => pageScript('jsx.js')],
  ['react-dom', () => 'module.exports = {}'],
  ['react-dom/client', () => 'module.exports = globalThis.__R.client ?? {}'],
])

const COMPONENT = /(?:^|[\\/])src[\\/]components[\\/][A-Z]\w*(?:\.[a-z-]+)?\.tsx$/
const EXPORTED = /\bexport\s+(?:default\s+)?(?:function|const|let|class)\s+([A-Z][\w$]*)/g

const notImported = (path: string) =>
  `A design may import only react, its components, its icons and its own CSS, not “${path}”.`

/**
 * Decides what the code of a design may import. The bundler runs beside the engine, outside every
 * sandbox, and what it reads ends up in a page: so it reads nothing outside the design’s folder,
 * whatever path, link or pattern led there.
 */
export function designImports(dir: string): Plugin {
  const root = realpathSync.native(dir)
  const isInside = (file: string) => within(realpathSync.native(file), root)

  function resolved({ path, kind, resolveDir, namespace }: OnResolveArgs): OnResolveResult | null {
    if (SHARED.has(path)) return { path, namespace: 'shared' }
    if (namespace === 'shared' || kind === 'entry-point') return null
    const inCss = kind === 'url-token'
    if (/^(?:https?:)?\/\//i.test(path)) {
      return inCss ? outside(path) : importError(`Nothing may load from the internet: ${path}`)
    }
    if (/^data:/i.test(path) || (inCss && path.startsWith('#'))) return outside(path)
    if (path.startsWith('/') && (inCss || kind === 'import-rule')) return outside(path)
    // Also where nothing is, so that no one learns what lies out there.
    const isOwn = /^[./]/.test(path) && within(resolve(resolveDir, path), root)
    return isOwn ? null : importError(notImported(path))
  }

  return {
    name: 'design',
    setup(build) {
      build.onResolve({ filter: /.*/ }, resolved)
      build.onLoad({ filter: /.*/, namespace: 'shared' }, ({ path }) => ({
        contents: SHARED.get(path)?.() ?? '',
      }))
      // An import made of pieces reads all files that fit, and asks nobody before.
      build.onLoad({ filter: /.*/, namespace: 'file' }, async ({ path }) => {
        if (!isInside(path))
          return importError(notImported(relative(root, path).split(sep).join('/')))
        if (!COMPONENT.test(path)) return null
        return { contents: withNames(await readFile(path, 'utf8')), loader: 'tsx' }
      })
    },
  }
}

const outside = (path: string) => ({ path, external: true })
const importError = (text: string) => ({ errors: [{ text }] })

/** A component’s text, which then notes its exports’ names on them. */
function withNames(text: string): string {
  const names = new Set([...text.matchAll(EXPORTED)].map(([, name]) => name))
  const marks = [...names].map((name) => `try { __dsgMark(${name}, '${name}') } catch {}`)
  return [text, ...marks].join('\n')
}
