import assert from 'node:assert/strict'
import { test } from 'node:test'
import {
  type GraphLoop,
  type GraphNode,
  type GraphValue,
  INPUT,
  type NodeBody,
  own,
  valuesOf,
} from './graph.ts'
import { placesIn } from './graph-places.ts'

const at = { line: 1, column: 1 }
const result = (node: string): GraphValue => ({ kind: 'result', node, path: [] })
const text: GraphValue = { kind: 'literal', value: 'x' }

function loop(id: string, over: string, fields: Partial<GraphLoop> = {}): GraphLoop {
  return { id, item: 'item', over: result(over), when: [], loop: null, gives: null, at, ...fields }
}

function node(body: NodeBody, place: Partial<GraphNode> = {}): GraphNode {
  return { ...body, id: 'n', at, after: [], when: [], loop: null, ...place } as GraphNode
}

test('a step waits for what it reads, its after, its ifs and its loops, each once', () => {
  const outer = loop('outer', 'list')
  const inner = loop('inner', INPUT, {
    loop: 'outer',
    when: [{ condition: { kind: 'truthy', value: result('gate') }, holds: true }],
  })
  const graph = { nodes: [], loops: [outer, inner] }
  const keep = node(
    { kind: 'keep', value: { kind: 'text', parts: [result('a'), result('a')] }, title: null },
    {
      loop: 'inner',
      after: ['b', 'a', 'n'],
      when: [{ condition: { kind: 'truthy', value: result('c') }, holds: false }],
    },
  )
  assert.deepEqual(placesIn(graph).needsOf(keep), ['a', 'b', 'c', 'list', INPUT, 'gate'])
  assert.deepEqual(placesIn({ ...graph, nodes: [keep] }).insideOf('outer'), ['inner'])
  assert.deepEqual(
    placesIn({ nodes: [], loops: [loop('x', 'a', { loop: 'gone' })] }).around('x').loops.length,
    1,
  )
})

test('a step reads the values written, and none for an option left out', () => {
  const line = { kind: 'notify', line: text, do: null, link: null, why: null } as const
  const reply = { kind: 'reply', text, thread: text } as const
  const counts = (
    [line, { kind: 'hide' }, { kind: 'suggest', action: reply, line: text }] as const
  ).map((body) => valuesOf(body).length)
  assert.deepEqual(counts, [1, 0, 3])
})

test('a name of a program never finds what every object has', () => {
  assert.equal(own({}, 'constructor'), undefined)
  assert.equal(own(Object.fromEntries([['__proto__', 1]]), '__proto__'), 1)
})
