import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import { test } from 'node:test'
import { build } from 'esbuild'
import type * as told from '#packages/extension-sdk/shared/ui.d.ts'
import type * as ours from './index.ts'

const TOLD = join(import.meta.dirname, '../../../extension-sdk/shared/ui.d.ts')

/** The types hold when each piece takes what whoever writes an extension is told that it takes. */
const fits = (pieces: typeof ours): typeof told => pieces

test('every piece that extensions are told of is there, and the kit’s page draws all', async () => {
  const { pieces, drawn } = await drawnPage()
  const names = [...readFileSync(TOLD, 'utf8').matchAll(/^export (?:function|const) (\w+)/gm)]
  const kit = fits(pieces)
  assert.deepEqual(
    names.map(([, name = '']) => name).filter((name) => !(name in kit)),
    [],
  )
  assert.match(drawn, /Corner shop/)
})

async function drawnPage(): Promise<{ pieces: typeof ours; drawn: string }> {
  const { outputFiles } = await build({
    stdin: {
      contents: `
        import { renderToString } from 'react-dom/server'
        import KitPage from './page.tsx'
        export * as pieces from './index.ts'
        export const drawn = renderToString(<KitPage />)`,
      loader: 'tsx',
      resolveDir: import.meta.dirname,
    },
    bundle: true,
    write: false,
    format: 'cjs',
    platform: 'node',
    jsx: 'automatic',
    logLevel: 'error',
  })
  const module = { exports: {} as { pieces: typeof ours; drawn: string } }
  new Function('module', 'require', outputFiles[0]?.text ?? '')(
    module,
    createRequire(import.meta.url),
  )
  return module.exports
}
