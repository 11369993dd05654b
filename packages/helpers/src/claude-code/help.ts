import { EVERYTHING } from '../shared/learned.ts'
import type { HelperMode, HelperTakes } from '../types.ts'
import { PERMISSION } from './models.ts'

/** Reads what the program accepts from its own help; undefined when that isn’t a help we know. */
export function takesIn(help: string): HelperTakes | undefined {
  if (!help.includes('--model')) return undefined
  const effort = optionText(help, '--effort')
  return {
    known: true,
    effort: effort !== undefined,
    efforts: levelsIn(effort ?? ''),
    models: modelsIn(optionText(help, '--model') ?? ''),
    all: false,
    modes: modesIn(help),
    dirs: help.includes('--add-dir'),
    images: help.includes('stream-json'),
  }
}

function modesIn(help: string): HelperMode[] {
  if (!help.includes('--permission-mode')) return []
  const choices = /\(choices:([^)]*)\)/.exec(optionText(help, '--permission-mode') ?? '')?.[1]
  if (choices === undefined) return EVERYTHING.modes
  return EVERYTHING.modes.filter((mode) => choices.includes(`"${PERMISSION[mode]}"`))
}

/** "(low, medium, high or max)" */
function levelsIn(text: string): string[] {
  const [, list = ''] = /\(([^)]*)\)/.exec(text) ?? []
  const words = list
    .replace(/^\s*choices:/, '')
    .split(/[,\s]+/)
    .map((word) => word.replace(/["'`]/g, '').toLowerCase())
  const levels = words.filter((word) => /^[a-z][a-z-]+$/.test(word) && !/^(or|and)$/.test(word))
  return [...new Set(levels)]
}

/** "'sonnet' or 'claude-sonnet-5-5'" */
function modelsIn(text: string): { cli: string }[] {
  const names = [...text.matchAll(/'([a-z][\w.[\]-]*)'/g)].map(([, name = '']) => name)
  return [...new Set(names)].map((cli) => ({ cli }))
}

/** All that the help says of one option, as one line. */
function optionText(help: string, flag: string): string | undefined {
  const lines = help.split(/\r?\n/)
  const start = lines.findIndex((line) =>
    new RegExp(`^\\s*(-[A-Za-z], )?${flag}(?![\\w-])`).test(line),
  )
  const [first, ...rest] = start < 0 ? [] : lines.slice(start)
  if (first === undefined) return undefined
  const end = rest.findIndex((line) => {
    const text = line.trim()
    return !text || text.startsWith('-') || indentOf(line) <= indentOf(first)
  })
  const own = end < 0 ? rest : rest.slice(0, end)
  return [first, ...own].join(' ').replace(/\s+/g, ' ').trim()
}

function indentOf(line: string): number {
  return line.length - line.trimStart().length
}
