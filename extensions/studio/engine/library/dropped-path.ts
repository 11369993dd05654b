import { parse } from 'node:path'
import { safeName } from '#packages/os'

/** Longer names of folders and files are cut. */
const LONGEST_NAME = 150

/**
 * The folders and the name under which somebody dropped a file, each fit to be the name of one: no
 * part leads up or out.
 */
export function droppedParts(path: string): string[] {
  const parts = path.split(/[/\\]/).filter((part) => !/^[\s.]*$/.test(part))
  const file = parts.pop()
  const folders = parts.map((part) => safeName(part, LONGEST_NAME))
  return file === undefined ? folders : [...folders, safeFile(file)]
}

/** A long name is cut before its ending, by which a file is told from others. */
function safeFile(file: string): string {
  const { name, ext } = parse(file)
  return `${safeName(name, LONGEST_NAME)}${ext && `.${safeName(ext.slice(1), 20)}`}`
}
