import { realpathSync } from 'node:fs'
import { isBuiltin, type LoadHookSync, type ResolveHookSync, registerHooks } from 'node:module'
import { relative, resolve, sep } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
// Not the whole package: every child that starts would load all its schemas.
import { inWords } from '#packages/contracts/src/summaries.ts'
import { isReadCode } from '../read-code.ts'
import { ENGINE } from '../surface.ts'

/*
 * Decides what an extension’s code may import. The sandbox around the process holds whatever
 * the code does; these walls keep it to the code that the person read, and tell its author
 * early and in words what it can’t have.
 */

/** Node.js’s own modules that an installed extension may import. */
const NODE_ALLOWED = new Set([
  'assert',
  'buffer',
  'crypto',
  'events',
  'fs',
  'fs/promises',
  'os',
  'path',
  'stream',
  'string_decoder',
  'timers',
  'timers/promises',
  'url',
  'util',
  'zlib',
])

const SERVED = new Map([
  ['@tessary/extension-sdk', 'tessary-sdk:index'],
  ['@tessary/agent', 'tessary-sdk:agent'],
])

const SOURCES = new Map([
  ['tessary-sdk:index', served('@tessary/extension-sdk', "Symbol.for('tessary.extension.sdk')")],
  ['tessary-sdk:agent', served('@tessary/agent', "Symbol.for('tessary.extension.agent')")],
])

/** What only an ES module has: a line that begins with an import or an export. */
const MODULE = /^\s*(import|export)\b(?!\s*\()/m

export interface ImportWalls {
  /** The person’s own extension imports what it likes. */
  lift(): void
  /** Closes the ways to a module that aren’t imports. */
  close(): void
  /**
   * Names more folders that hold the extension’s data, from which no code is loaded. Throws for
   * what was loaded already.
   */
  keepOut(own: readonly string[]): void
}

/** Hooks every import of this process from now on. */
export function importWalls(dir: string): ImportWalls {
  const root = realpathSync.native(dir)
  const bases = [...new Set([resolve(dir), root].map((path) => `${pathToFileURL(path).href}/`))]
  const loaded: { path: string; refusal: string }[] = []
  let own: readonly string[] = []
  let loose = false

  const baseOf = (url: string) => bases.find((base) => url.startsWith(base))

  const resolveImport: ResolveHookSync = (specifier, context, next) => {
    const from = context.parentURL ?? bases[0] ?? ''
    const base = baseOf(from)
    const url = SERVED.get(specifier)
    if (url && (loose || base)) return { url, format: 'module', shortCircuit: true }
    if (loose || !base) return next(specifier, context)

    const file = decodeURIComponent(from.slice(base.length).replace(/[?#].*/, ''))
    if (specifier.startsWith('node:') || isBuiltin(specifier)) {
      const name = specifier.replace(/^node:/, '')
      if (NODE_ALLOWED.has(name)) return next(specifier, context)
      throw new Error(`${file} imports “node:${name}”, which an extension you install may not use.`)
    }
    if (/^(\.|\/|file:)/.test(specifier)) {
      const resolved = next(specifier, context)
      const refusal = `${file} imports “${specifier}”, which is outside its folder.`
      const path = pathInside(resolved.url)
      if (path === undefined || !isReadCode(path, own)) throw new Error(refusal)
      loaded.push({ path, refusal })
      return resolved
    }
    const names = inWords(ENGINE.map((module) => module.name))
    throw new Error(
      `${file} imports “${specifier}”: an extension you install imports only ${names}, node: modules from a short list and its own files.`,
    )
  }

  /** Links are followed, and on a disk that ignores case the name is the disk’s own. */
  function pathInside(url: string) {
    const path = relative(root, realpathSync.native(fileURLToPath(url)))
    return /^\.\.([/\\]|$)/.test(path) ? undefined : path.split(sep).join('/')
  }

  const load: LoadHookSync = (url, context, next) => {
    const source = SOURCES.get(url)
    if (source) return { source, format: 'module', shortCircuit: true }
    const module = next(url, context)
    if (!baseOf(url) || !module.format?.startsWith('commonjs')) return module
    // The person’s own may be CommonJS, but none is so because a package.json says it.
    if (loose && (url.includes('/node_modules/') || !MODULE.test(String(module.source))))
      return module
    // CommonJS hands its code the loader itself, past every wall.
    return { ...module, format: module.format.replace('commonjs', 'module') }
  }

  registerHooks({ resolve: resolveImport, load })

  return {
    lift() {
      loose = true
    },
    close() {
      const builtin = process.getBuiltinModule
      const allowed = (id: string) =>
        NODE_ALLOWED.has(id.replace(/^node:/, '')) ? builtin(id) : undefined
      Object.assign(process, { getBuiltinModule: allowed })
      for (const way of ['binding', '_linkedBinding', 'dlopen', 'mainModule']) {
        Reflect.deleteProperty(process, way)
      }
    },
    keepOut(folders) {
      own = [...own, ...folders]
      const wrong = loaded.find(({ path }) => !isReadCode(path, own))
      if (wrong) throw new Error(wrong.refusal)
    },
  }
}

/** A module whose exports are the members of what the process holds under that key. */
function served(name: string, key: string) {
  const names = ENGINE.find((module) => module.name === name)?.names ?? []
  const keptValue = `globalThis[${key}]`
  // The agent package is only loaded by whoever imports it.
  const value = name === '@tessary/agent' ? `await ${keptValue}()` : keptValue
  return `export const { ${names.join(', ')} } = ${value}`
}
