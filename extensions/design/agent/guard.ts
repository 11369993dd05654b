import { isAbsolute, relative, resolve } from 'node:path'
import { type ToolCall, textArg } from '#packages/agent'
import { isGenerated } from '../engine/folder/sources.ts'
import type { DrawState } from './state.ts'

const WRITING = ['write_file', 'edit_file', 'delete_file']

/** They start draws or change what a person decides: a drawing isn’t made by them. */
const NOT_FOR_DRAWING = ['design.task', 'design.build', 'design.state']

/** Why a call of the drawer isn’t run; undefined lets it run. */
export function guard({ name, args }: ToolCall, state: DrawState): string | undefined {
  if (WRITING.includes(name)) {
    const rawPath = textArg(args, 'path')
    return state.kind === 'svg' ? svgWrite(rawPath, state) : sourceWrite(rawPath, state)
  }
  if (name === 'fetch') {
    return 'Not run: a design uses only what is in its folder; nothing is downloaded.'
  }
  const called = textArg(args, 'name').trim()
  if (name !== 'call' || !NOT_FOR_DRAWING.includes(called)) return undefined
  return `Not run: ${called} isn’t for the drawing; change the files instead.`
}

function svgWrite(rawPath: string, state: DrawState) {
  const path = fromFolder(rawPath, state)
  if (/^[\w-][\w.-]*\.svg$/i.test(path)) return undefined
  return `error: only SVG files at the top of this folder may be written (not ${path}).`
}

function sourceWrite(rawPath: string, state: DrawState) {
  // Models write "/src/App.tsx" for what lies in the folder.
  const path = fromFolder(rawPath.replace(/^\/+(?=src\/)/, ''), state)
  if (path.startsWith('src/') && !isGenerated(path)) return undefined
  return `error: only files under src/ may be written (not ${path}; src/main.tsx and src/icons.tsx are Design’s).`
}

/** With forward strokes on every system. */
function fromFolder(path: string, { folder }: DrawState) {
  if (!folder) return path
  const inside = relative(folder, resolve(folder, path))
  return isAbsolute(inside) ? inside : inside.replaceAll('\\', '/')
}
