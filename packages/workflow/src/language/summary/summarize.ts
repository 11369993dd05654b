import { CODE_FUNCTION, type GraphNode, own, type WorkflowGraph } from '../../graph.ts'
import type { CompileKnown, ProgramCall } from '../context.ts'
import { triggerWords } from '../trigger/trigger-words.ts'
import { listed } from '../words.ts'
import { atMost } from './at-most.ts'
import { kindWords } from './kind-words.ts'
import { itemName, shownGuards, shownValue } from './shown.ts'
import { waves } from './waves.ts'

/** What a program will do, in the plain words that a person approves. */
export function summarize(graph: WorkflowGraph, known: CompileKnown): string {
  const lines = [
    ...(graph.trigger ? [`Starts: ${triggerWords(graph.trigger)}`, ''] : []),
    'Params',
    ...orNone(graph.params.map(paramLine)),
    '',
    'Nodes, by wave',
    ...waves(graph).flatMap((wave, i) => [
      `  Wave ${i + 1}: ${listed(wave.map(({ id }) => id))}${wave.length > 1 ? ', together' : ''}`,
      ...wave.map((node) => `    ${node.id}: ${nodeWords(graph, node, known)}`),
    ]),
    ...(graph.loops.length > 0 ? ['', 'Loops', ...graph.loops.map(loopLine(graph))] : []),
    '',
    'Functions it may call',
    ...orNone(
      callsIn(graph, known).map(
        ({ function: name, changes }) => `  ${name}${changes ? ', changes something' : ''}`,
      ),
    ),
    '',
    atMost(graph),
    '',
    `Result: ${shownValue(graph, graph.out.value)}`,
  ]
  return lines.map(escapeBreaks).join('\n')
}

/** The functions that a program may call, in the order first called. */
export function callsIn(
  { nodes }: Pick<WorkflowGraph, 'nodes'>,
  { functions }: CompileKnown,
): ProgramCall[] {
  const names = nodes.flatMap((node) => {
    if (node.kind === 'code') return [CODE_FUNCTION]
    return node.kind === 'call' ? [node.function] : []
  })
  return [...new Set(names)].map((name) => ({
    function: name,
    changes: name === CODE_FUNCTION || own(functions, name)?.changes === true,
  }))
}

/** A break in one of the program’s texts could write lines of the summary itself. */
function escapeBreaks(line: string): string {
  return line.replace(/\r\n|[\n\r\v\f\u0085\u2028\u2029]/g, '\\n')
}

function orNone(lines: string[]): string[] {
  return lines.length > 0 ? lines : ['  none']
}

function paramLine({ name, description, list, fallback }: WorkflowGraph['params'][number]): string {
  const how = fallback === null ? 'required' : `default ${JSON.stringify(fallback)}`
  return `  ${name}, ${list ? 'a list, ' : ''}${how}: ${description}`
}

function nodeWords(graph: WorkflowGraph, node: GraphNode, known: CompileKnown): string {
  const { after, loop, when } = node
  return [
    kindWords(graph, node, known),
    ...(after.length > 0 ? [`after ${listed(after)}`] : []),
    ...(loop === null ? [] : [`once for each ${itemName(graph, loop)} of ${loop}`]),
    ...(when.length > 0 ? [`only ${shownGuards(graph, when)}`] : []),
  ].join('; ')
}

function loopLine(graph: WorkflowGraph) {
  return ({ id, item, over, loop, gives, when }: WorkflowGraph['loops'][number]): string =>
    [
      `  ${id}: once for each ${item} of ${shownValue(graph, over)}`,
      ...(loop === null ? [] : [`inside ${loop}`]),
      ...(gives ? [`gathering ${shownValue(graph, gives)}`] : []),
      ...(when.length > 0 ? [`only ${shownGuards(graph, when)}`] : []),
    ].join(', ')
}
