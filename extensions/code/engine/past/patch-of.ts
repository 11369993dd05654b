import { commandIn, type Fields, fieldsOf, recordOf, textOf } from '#packages/helpers'

/** Where a shell’s here-document begins, which ends at a line that begins with the same word. */
const HERE = /apply_patch\s+<<\s*(['"]?)(\w+)\1\r?\n/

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
  return hereDocument(commandIn(input) ?? '')
}

function hereDocument(script: string): string | null {
  const opening = HERE.exec(script)
  if (!opening) return null
  const start = opening.index + opening[0].length
  const end = script.indexOf(`\n${opening[2]}`, start)
  return end < 0 ? null : script.slice(start, end)
}

/** What a function was called with; empty when that is no JSON. */
export function argumentsOf(item: Fields): Fields {
  return fieldsOf(recordOf(textOf(item.arguments) ?? ''))
}
