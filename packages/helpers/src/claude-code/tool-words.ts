import { basename } from 'node:path'
import { isRecord, present } from '#packages/contracts'
import { shownIn } from '../shared/paths.ts'
import { short } from '../shared/texts.ts'
import type { HelperAsk, HelperFile, HelperQuestion, HelperStep } from '../types.ts'

/** The tool with which it asks the person questions. */
export const QUESTIONS = 'AskUserQuestion'

type Input = Record<string, unknown>
type StepWords = Pick<HelperStep, 'text' | 'detail' | 'files' | 'sort'>
type AskWords = Pick<HelperAsk, 'text' | 'detail' | 'files' | 'questions'>

const HIDDEN = new Set(['ToolSearch', 'Skill', 'EnterPlanMode', 'ExitPlanMode'])
const CHANGES = new Set(['Write', 'Edit', 'MultiEdit', 'NotebookEdit'])

/** A tool use in words; undefined for one that isn’t shown. */
export function stepOf(folder: string, tool: string, input: Input): StepWords | undefined {
  if (HIDDEN.has(tool)) return undefined
  const path = pathIn(folder, input)
  const file = path ? basename(path) : 'a file'
  const files = (state: HelperFile['state']) => (path ? [{ path, state }] : undefined)
  const words = (step: StepWords) => present(step)

  switch (tool) {
    case 'Read':
      return words({ text: `Read ${file}`, files: files('read'), sort: 'read' })
    case 'Glob':
      return words({ text: 'Looked for files', detail: textOf(input.pattern), sort: 'read' })
    case 'Grep':
      return words({ text: 'Searched the code', detail: textOf(input.pattern), sort: 'read' })
    case 'LS':
      return { text: 'Looked through the folder', sort: 'read' }
    case 'Edit':
    case 'MultiEdit':
    case 'NotebookEdit':
      return words({ text: `Changed ${file}`, files: files('changed'), sort: 'edit' })
    case 'Write':
      return words({ text: `Wrote ${file}`, files: files('changed'), sort: 'edit' })
    case 'Bash': {
      const command = textOf(input.command)
      const detail = textOf(input.description)?.trim() || (command && short(command))
      return words({ text: 'Ran a command', detail, sort: 'run' })
    }
    case 'TodoWrite':
      return { text: 'Planned the change', sort: 'plan' }
    case 'Task':
    case 'Agent': {
      const text = 'Handed a part to a helper of its own'
      return words({ text, detail: textOf(input.description), sort: 'other' })
    }
    case 'WebFetch':
      return words({ text: 'Read a page on the web', detail: textOf(input.url), sort: 'read' })
    case 'WebSearch':
      return words({ text: 'Searched the web', detail: textOf(input.query), sort: 'read' })
    case QUESTIONS: {
      const detail = questionsOf(input)[0]?.question ?? ''
      return { text: 'Asked you a question', detail, sort: 'other' }
    }
    default:
      return {
        text: `Used ${tool.replace(/^mcp__/, '').replaceAll('__', ' ')}`,
        sort: 'other',
      }
  }
}

/** What it wants, when it asks before it uses a tool. */
export function askOf(folder: string, tool: string, input: Input): AskWords {
  if (tool === QUESTIONS) {
    const questions = questionsOf(input)
    const [first] = questions
    if (first) return { text: first.question, questions }
  }
  if (tool === 'Bash') {
    const text = textOf(input.description)?.trim() || 'Run a command'
    return present({ text, detail: textOf(input.command) })
  }
  if (CHANGES.has(tool)) {
    const path = pathIn(folder, { ...input, path: undefined })
    return path
      ? { text: `Change ${path}`, files: [{ path, state: 'changed' }] }
      : { text: 'Change a file' }
  }
  const step = stepOf(folder, tool, input)
  return present({ text: step?.text ?? `Use ${tool}`, detail: step?.detail || undefined })
}

export function questionsOf(input: Input): HelperQuestion[] {
  return recordsIn(input.questions).flatMap((one) => {
    const question = textOf(one.question)?.trim()
    if (!question) return []
    const choices = recordsIn(one.options).flatMap((option) => {
      const label = textOf(option.label)?.trim()
      return label
        ? [present({ label, description: textOf(option.description)?.trim() || undefined })]
        : []
    })
    const header = textOf(one.header)?.trim() || undefined
    return [present({ question, header, choices, multi: one.multiSelect === true })]
  })
}

export function textOf(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined
}

export function recordsIn(value: unknown): Input[] {
  return Array.isArray(value) ? value.filter(isRecord) : []
}

function pathIn(folder: string, input: Input) {
  const path = [input.file_path, input.notebook_path, input.path].map(textOf).find(Boolean)
  return path && shownIn(folder, path)
}
