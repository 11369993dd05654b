import { type GraphNode, type GraphValue, INPUT, type Named } from '../graph.ts'

const LONGEST = 140

/** What a step is given, in one line of at most 140 characters. */
export function inputOf(node: GraphNode): string {
  const words = givenTo(node).trim().replace(/\s+/g, ' ')
  return words.length > LONGEST ? `${words.slice(0, LONGEST - 1)}…` : words
}

export function valueWords(value: GraphValue): string {
  switch (value.kind) {
    case 'literal':
      return value.value === null ? 'nothing' : String(value.value)
    case 'param':
      return read(value.name, value.path)
    case 'item':
      return read(value.loop, value.path)
    case 'result':
      return read(value.node === INPUT ? 'input' : value.node, value.path)
    case 'text':
      return value.parts.map(valueWords).join('')
    case 'list':
      return `[${value.items.map(valueWords).join(', ')}]`
    case 'record':
      return fieldWords(value.fields)
    case 'first':
      return value.values.map(valueWords).join(' ?? ')
  }
}

function givenTo(node: GraphNode): string {
  switch (node.kind) {
    case 'call':
      return fieldWords(node.args) || 'nothing'
    case 'code':
      return parts(
        `${node.project} · on ${valueWords(node.branch)}`,
        valueWords(node.says),
        after('sees', node.sees),
        node.model,
      )
    case 'llm':
      return parts(valueWords(node.prompt), after('files', node.files), node.model)
    case 'noul':
    case 'choice':
      return valueWords(node.state)
    case 'score':
      return parts(valueWords(node.state), after('each of', node.items))
    case 'extract':
      return parts(valueWords(node.state), Object.keys(node.fields).join(', '))
    case 'summarize':
      return parts(valueWords(node.state), `as ${node.as}`)
    case 'match':
      return parts(
        valueWords(node.state),
        `/${node.pattern}/${node.flags}`,
        Object.keys(node.fields).join(', '),
      )
    case 'compute':
      return node.args.map(valueWords).join(', ') || 'nothing'
    case 'keep':
      return parts(valueWords(node.value), after('titled', node.title))
    case 'notify':
      return parts(
        valueWords(node.line),
        after('do', node.do),
        after('at', node.link),
        after('why', node.why),
      )
    case 'foryou':
      return parts(valueWords(node.item), after('why', node.why))
    case 'run':
      return parts(
        node.file ?? `${node.language} written inline`,
        after('given', node.input),
        node.network ? 'reaches the web' : null,
      )
    case 'remember':
      return parts(node.key, valueWords(node.value))
    case 'recall':
      return parts(node.key, after('else', node.fallback))
    case 'label':
      return valueWords(node.name)
    case 'into':
      return parts(valueWords(node.group), node.label && valueWords(node.label))
    case 'field':
      return parts(valueWords(node.name), valueWords(node.value))
    case 'hide':
      return 'the item'
    case 'needsYou':
      return valueWords(node.value)
    case 'suggest': {
      const { action, line } = node
      return parts(action.kind === 'call' ? action.function : action.kind, line && valueWords(line))
    }
    case 'react':
      return valueWords(node.emoji)
    case 'reply':
      return valueWords(node.text)
  }
}

function read(name: string, path: readonly string[]): string {
  return `{${[name, ...path].join('.')}}`
}

function fieldWords(fields: Named<GraphValue>): string {
  return Object.entries(fields)
    .map(([name, value]) => `${name}: ${valueWords(value)}`)
    .join(', ')
}

/** Those that the step has. */
function parts(...words: (string | null | undefined)[]): string {
  return words.filter((part) => part !== null && part !== undefined).join(' · ')
}

function after(lead: string, value: GraphValue | null): string | null {
  return value && `${lead} ${valueWords(value)}`
}
