import { type Fields, fieldsOf, recordOf, textOf } from '#packages/helpers'
import { commandIn } from '../thread/command.ts'

/** A shell’s here-document: up to the line that begins with the word behind "<<". */
const HERE = /apply_patch\s+<<\s*(['"]?)(\w+)\1\r?\n([\s\S]*?)\n\2/

/** The patch with which an item of Codex’s session changes files. */
export function patchOf(item: Fields): string | null {
  if (item.type === 'custom_tool_call') {
    return (item.name === 'apply_patch' && textOf(item.input)) || null
  }
  if (item.type !== 'function_call') return null
  const input = argumentsOf(item)
  if (item.name === 'apply_patch' && typeof input.input === 'string') return input.input
  const [program, patch] = Array.isArray(input.command) ? input.command : []
  if (program === 'apply_patch' && typeof patch === 'string') return patch
  return HERE.exec(commandIn(input) ?? '')?.[3] ?? null
}

/** What a function was called with; empty when that is no JSON. */
export function argumentsOf(item: Fields): Fields {
  return fieldsOf(recordOf(textOf(item.arguments) ?? ''))
}
