import { existsSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { Plugin } from 'esbuild'
import { bundled } from '#packages/engine'
import { assetPath } from '#packages/store'

/** The page that draws an extension’s screen, in the window and here. */
const SOURCE = 'packages/ui/src/shell/extension/frame.tsx'

export interface PageFiles {
  js: string
  css: string
}

/** Every engine of this process has the same ones. */
const built: { files?: Promise<PageFiles | undefined> } = {}

/**
 * The script and the styles of the page on which a screen is drawn; undefined when they aren’t with
 * this engine. They are made for the first picture; after a failure the next one tries again.
 */
export function pageFiles(): Promise<PageFiles | undefined> {
  built.files ??= makeFiles().catch((error) => {
    built.files = undefined
    throw error
  })
  return built.files
}

async function makeFiles(): Promise<PageFiles | undefined> {
  const source = assetPath(SOURCE)
  if (!existsSync(source)) return shippedFiles()
  return bundled({
    entryPoints: [source],
    // Only names the styles, which a script alone couldn’t have.
    outdir: 'look',
    format: 'esm',
    target: 'es2022',
    jsx: 'automatic',
    minify: true,
    legalComments: 'none',
    define: { 'process.env.NODE_ENV': '"production"' },
    plugins: [grammarsApart],
  })
}

/** They would be three quarters of the script, for the few pages that show code. */
const grammarsApart: Plugin = {
  name: 'grammars',
  setup({ onResolve }) {
    onResolve({ filter: /^shiki\/langs\// }, ({ path }) => ({ path: `/${path}`, external: true }))
  },
}

/** What colours the code of one language; undefined when the path is of something else. */
export async function grammarScript(path: string): Promise<string | undefined> {
  const [, name] = /^\/(shiki\/langs\/[\w-]+\.mjs)$/.exec(path) ?? []
  if (name === undefined) return undefined
  const { js } = await bundled({
    stdin: {
      contents: `export { default } from '${name}'`,
      resolveDir: dirname(assetPath(SOURCE)),
    },
    format: 'esm',
    target: 'es2022',
  })
  return js
}

/** A packaged engine has them beside its own script. */
function shippedFiles(): PageFiles | undefined {
  const [script, styles] = ['look-page.js', 'look-page.css'].map((name) =>
    join(dirname(process.argv[1] ?? ''), name),
  ) as [string, string]
  if (!existsSync(script)) return undefined
  return {
    js: readFileSync(script, 'utf8'),
    css: existsSync(styles) ? readFileSync(styles, 'utf8') : '',
  }
}
