import { existsSync } from 'node:fs'
import { perEngine } from '#packages/engine'
import type { MacTool, ToolReady } from '../types/capture.ts'
import { buildTool, builtPath, hasAppleTools } from './build-tool.ts'
import { lastAnswer } from './last-answer.ts'
import { type BuiltTool, isForHere, noCompiler, unable } from './mac-tools.ts'
import { thisMac } from './this-mac.ts'

const CHECK_MS = 30_000

interface ToolMemory {
  builds: Map<MacTool, Promise<BuiltTool>>
  /** What Object Capture said of this Mac when it was asked. */
  isSupported?: boolean
}

const memory = perEngine((): ToolMemory => ({ builds: new Map() }))

/** A small tool of this Mac, built at its first use. Who asks meanwhile waits for the same build. */
export function toolNow(tool: MacTool): Promise<BuiltTool> {
  const { builds } = memory()
  const underWay = builds.get(tool)
  if (underWay) return underWay
  const build = buildTool(tool).finally(() => builds.delete(tool))
  builds.set(tool, build)
  return build
}

/** Whether this Mac can capture; its tool is built first where it has to be. */
export async function captureReady(): Promise<BuiltTool> {
  const tool = await toolNow('objectcapture')
  if (!tool.ok) return tool
  const mac = memory()
  mac.isSupported ??= await supports(tool.path)
  return mac.isSupported ? tool : unable('objectcapture')
}

/** Whether this Mac can capture, found out without building anything. */
export async function captureCheap(): Promise<ToolReady> {
  if (!isForHere('objectcapture')) return unable('objectcapture')
  if (existsSync(builtPath('objectcapture'))) return captureReady()
  return (await hasAppleTools()) ? { ok: true } : noCompiler('objectcapture')
}

async function supports(path: string) {
  const { out } = await thisMac().exec(path, ['--check'], { timeout: CHECK_MS })
  return lastAnswer(out).supported === true
}
