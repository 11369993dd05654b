import { createHash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { threed } from '../models/threed.ts'
import type { MacTool } from '../types/capture.ts'
import { type BuiltTool, isForHere, MAC_TOOLS, noCompiler, unable } from './mac-tools.ts'
import { thisMac } from './this-mac.ts'

const LOOK_MS = 20_000
const COMPILE_MS = 300_000

/** Gives the tool that was built before, unless its source is another one by now: then it is built anew. */
export async function buildTool(tool: MacTool): Promise<BuiltTool> {
  if (!isForHere(tool)) return unable(tool)
  const { source, what } = MAC_TOOLS[tool]
  const code = join(thisMac().sources, source)
  const bytes = await readFile(code).catch(() => undefined)
  if (!bytes) {
    return {
      ok: false,
      line: `${what} isn’t in this copy of The Tessary.`,
      fix: 'Install The Tessary again.',
    }
  }
  const digest = createHash('sha256').update(bytes).digest('hex').slice(0, 16)
  const path = builtPath(tool)
  const before = await readFile(`${path}.hash`, 'utf8').catch(() => '')
  if (existsSync(path) && before.trim() === digest) return { ok: true, path }
  if (!(await hasCompiler())) return noCompiler(tool)
  return compile(tool, { code, digest, path })
}

/** Where the tool lies once it is built. */
export function builtPath(tool: MacTool): string {
  return threed().cache.path(`bin/${tool}`)
}

/** Whether Apple’s command line tools are there, as far as that can be told at once. */
export async function hasAppleTools(): Promise<boolean> {
  const { code } = await thisMac().exec('/usr/bin/xcode-select', ['-p'], { timeout: LOOK_MS })
  return code === 0
}

async function hasCompiler() {
  // Without the tools, xcrun would open a window that offers them.
  if (!(await hasAppleTools())) return false
  const search = ['--find', 'swiftc']
  const { code } = await thisMac().exec('/usr/bin/xcrun', search, { timeout: LOOK_MS })
  return code === 0
}

interface Compile {
  code: string
  digest: string
  path: string
}

async function compile(tool: MacTool, { code, digest, path }: Compile): Promise<BuiltTool> {
  const { e, cache } = threed()
  const started = e.store.now()
  const half = `${path}.building`
  await mkdir(cache.path('bin'), { recursive: true })
  const args = ['--sdk', 'macosx', 'swiftc', '-O', code, '-o', half]
  const compiled = await thisMac().exec('/usr/bin/xcrun', args, { timeout: COMPILE_MS })
  if (compiled.code !== 0 || !existsSync(half)) {
    await rm(half, { force: true })
    const lines = compiled.err.trim().split(/\r?\n/)
    e.log(`threed: ${tool} didn’t build: ${lines.slice(-3).join(' ')}`)
    return {
      ok: false,
      line: `${MAC_TOOLS[tool].what} couldn’t build its small tool on this Mac: ${lines.at(-1) || 'swiftc failed'}`,
      fix: 'Update Apple’s command line tools (Software Update), then press again.',
    }
  }
  await rename(half, path)
  await writeFile(`${path}.hash`, `${digest}\n`)
  const built = Math.round((e.store.now() - started) / 100) / 10
  e.log(`threed: built ${tool} with swiftc in ${built} s`)
  return { ok: true, path, built }
}
