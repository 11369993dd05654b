import { type GraphValue, INPUT } from '../../graph.ts'

/** The names that these values read, each once: "issue.title", "input.items". */
export function readsOf(values: readonly GraphValue[]): string[] {
  return [...new Set(values.flatMap(namesIn))]
}

function namesIn(value: GraphValue): string[] {
  switch (value.kind) {
    case 'literal':
      return []
    case 'param':
      return [[value.name, ...value.path].join('.')]
    case 'item':
      return [[value.loop, ...value.path].join('.')]
    case 'result':
      return [[value.node === INPUT ? 'input' : value.node, ...value.path].join('.')]
    case 'text':
      return value.parts.flatMap(namesIn)
    case 'list':
      return value.items.flatMap(namesIn)
    case 'record':
      return Object.values(value.fields).flatMap(namesIn)
    case 'first':
      return value.values.flatMap(namesIn)
  }
}
