import { notBuilt } from '../not-built.ts'
import type { MacTool, ToolReady } from '../types/capture.ts'

/** A small tool of this Mac, built at its first use. */
export async function toolNow(tool: MacTool): Promise<ToolReady> {
  return notBuilt('toolNow', tool)
}

/** Whether this Mac can capture, found out without building anything. */
export async function captureCheap(): Promise<ToolReady> {
  return notBuilt('captureCheap')
}
