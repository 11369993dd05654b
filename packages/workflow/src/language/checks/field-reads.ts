import { firedUnder } from '../../firing.ts'
import { CODE_OUTPUT, type GraphNode, type Guard, INPUT, own } from '../../graph.ts'
import { placesIn } from '../../graph-places.ts'
import type { CompileContext, FieldRead } from '../context.ts'
import { reportAt } from '../report.ts'
import { listed } from '../words.ts'

/** Reports reads of fields that a result or the run’s item doesn’t have. */
export function checkFieldReads(context: CompileContext, listens: readonly string[]): void {
  const nodes = new Map(context.nodes.map((node) => [node.id, node]))
  const reachingOf = eventsReaching(context, listens)
  for (const read of context.reads) {
    const node = nodes.get(read.node)
    const message =
      read.node === INPUT
        ? inputProblem(context, read, listens, reachingOf)
        : node && resultProblem(context, read, node)
    if (message) reportAt(context, read.at, message)
  }
}

/** The events under which a read is reached. Thousands of reads may stand under the same ifs. */
function eventsReaching(context: CompileContext, listens: readonly string[]) {
  const { around } = placesIn(context)
  const answers = new Map<readonly Guard[], string[]>()

  return ({ guards, loop }: FieldRead): string[] => {
    // Each loop begins a list of its own.
    const answer = answers.get(guards)
    if (answer) return answer
    const outer = around(loop).loops.flatMap(({ when }) => when)
    const reaching = firedUnder([...guards, ...outer], listens)
    answers.set(guards, reaching)
    return reaching
  }
}

function inputProblem(
  context: CompileContext,
  read: FieldRead,
  listens: readonly string[],
  reachingOf: (read: FieldRead) => string[],
) {
  const [what, field] = read.path
  if (field === undefined) return undefined
  if (what === 'trigger') {
    if (field !== 'event') {
      return "trigger has one field, event: which of the program's events started the run"
    }
    return listens.length > 0
      ? undefined
      : "trigger.event says which event started the run, and this program starts on none: write when({ event: '…' }) at its top"
  }
  return what === 'item' ? itemProblem(context, reachingOf(read), field) : undefined
}

function itemProblem(
  context: CompileContext,
  reaching: readonly string[],
  field: string,
): string | undefined {
  const fieldsOf = (event: string) => context.events?.get(event)?.fields
  const lacking = reaching.filter((event) => {
    const fields = fieldsOf(event)
    return fields !== undefined && !Object.hasOwn(fields, field)
  })
  const [first] = lacking
  if (first === undefined) return undefined

  if (reaching.length === 1) {
    const fields = Object.keys(fieldsOf(first) ?? {}).join(', ')
    return `input.item has no field '${field}' for ${first}; it has ${fields}`
  }
  const having = reaching.filter((event) => !lacking.includes(event))
  if (having.length === 0) {
    return `input.item has no field '${field}' for any of ${listed(lacking)}`
  }
  const has = lacking.length > 1 ? 'have' : 'has'
  const fix = `read it under if (trigger.event === '${having[0]}') { … }`
  return `input.item.${field} is only on ${listed(having)}; ${listed(lacking)} ${has} no ${field}: ${fix}`
}

function resultProblem({ known }: CompileContext, { path }: FieldRead, node: GraphNode) {
  const [field = ''] = path
  const lacks = (who: string, fields: readonly string[], what = '') =>
    fields.includes(field)
      ? undefined
      : `${who} gives no field '${field}'; it gives ${listed(fields) || 'no fields'}${what}`

  switch (node.kind) {
    case 'code':
      return lacks('code', CODE_OUTPUT)
    case 'extract':
      return lacks('extract', Object.keys(node.fields), ', the fields it names')
    case 'match':
      return lacks('match', Object.keys(node.fields), ', the groups its pattern names')
    case 'summarize':
      return lacks('summarize', ['text'])
    case 'call': {
      const output = own(known.functions, node.function)?.output
      return output && lacks(node.function, Object.keys(output))
    }
    default:
      return undefined
  }
}
