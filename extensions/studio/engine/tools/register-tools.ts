import { registerHandler } from '../queue/handlers.ts'
import { runEdit } from './run-edit.ts'
import { runTool } from './run-tool.ts'

/** Registers who runs the quick tools and saves edits. */
export function registerTools() {
  registerHandler('tool', runTool)
  registerHandler('edit', runEdit)
}
