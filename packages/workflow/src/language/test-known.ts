import type { DeclaredEvent } from '../declared-event.ts'
import type { WorldFn, WorldParam } from '../run/types.ts'
import { compile } from './compile.ts'
import type { CompileOptions } from './context.ts'

const text: WorldParam = { type: 'string' }

/** Functions that the tests’ programs call. */
export const FUNCTIONS: Record<string, WorldFn> = {
  'github.get_issue': {
    params: {
      number: { type: 'number' },
      owner: { ...text, optional: true },
      repo: { ...text, optional: true },
    },
    changes: false,
    output: { number: { type: 'number' }, title: text, state: text, created: text },
  },
  'github.list_issues': {
    params: { owner: text, repo: text },
    changes: false,
    output: { items: { type: 'list' } },
  },
  'github.make_issue': {
    params: { title: text, body: { ...text, optional: true } },
    changes: true,
  },
  'web.read': { params: { url: text }, changes: false },
}

function event(kind: string, fields: string[]): DeclaredEvent {
  return {
    origin: 'lab',
    kind,
    words: `a ${kind}`,
    filters: { tool: 'a tool’s name', loud: 'true or false: whether it was loud' },
    fields: Object.fromEntries(fields.map((field) => [field, 'text'])),
  }
}

export const EVENTS = {
  'lab.file.ran': event('file.ran', ['name', 'link']),
  'lab.file.failed': event('file.failed', ['name', 'link', 'error']),
}

/** Each problem as "<line>:<column>  <message>"; none when the program compiles. */
export function problemsOf(source: string, options: CompileOptions = {}): string[] {
  const result = compile(source, FUNCTIONS, { out: 'optional', ...options })
  return result.ok ? [] : result.error.split('\n')
}
