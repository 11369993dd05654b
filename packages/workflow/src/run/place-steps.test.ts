import assert from 'node:assert/strict'
import { test } from 'node:test'
import { run } from './test-run.ts'
import type { Outlets } from './types.ts'

const link = `https://a.test/${'x'.repeat(400)}`
const long = 'x'.repeat(70)

/** Every outlet; what they are handed is pushed to `handed`. */
function outletsTo(handed: { node: string }[]): Outlets {
  function outlet<Answer>(answer: Answer) {
    return async (ask: { node: string }) => {
      handed.push(ask)
      return answer
    }
  }
  return {
    keep: outlet({ title: 'Kept', note: 'n1' }),
    notify: outlet({ line: 'Put', open: '#/there' }),
    foryou: outlet({ item: 'i1' }),
    label: outlet(undefined),
    into: outlet(undefined),
    field: outlet(undefined),
    hide: outlet(undefined),
    needsYou: outlet(undefined),
    suggest: outlet(undefined),
    react: outlet({ done: false, reason: 'it was there already' }),
    reply: outlet({ done: true }),
  }
}

/** Runs a step after a read called `it`: what it handed over, its data and its last words. */
async function place(step: string, outlets?: Outlets) {
  const handed: { node: string }[] = []
  const isRule = !/^(keep|notify|foryou)/.test(step)
  const { nodes } = await run(
    `${isRule ? 'when({ inbox: {} }); ' : ''}const it = call('get.same', {
      n: 1, a: ' ', b: { text: 'a\\n b', title: 'T' } })
    ${step}.after(await it)`,
    {},
    { outlets: outlets ?? outletsTo(handed) },
    isRule ? { owner: 'inbox' } : { out: 'optional', events: {} },
  )
  const { id, data = null, output, reason } = nodes.at(-1) ?? assert.fail()
  const [asked] = handed.map(({ node, ...ask }) => {
    assert.equal(node, id)
    return ask
  })
  return { asked, data, words: reason ?? output }
}

for (const [why, step, asked, data, words] of [
  [
    'a record that is a text is kept as that text, under a title on one line',
    'keep((await it).b, { title: (await it).b })',
    { title: 'a b', text: 'a\n b', data: { text: 'a\n b', title: 'T' } },
    { title: 'Kept', note: 'n1', source: 'n1', open: null },
    'a\n b',
  ],
  [
    'blanks are nothing to keep',
    'keep((await it).a)',
    undefined,
    null,
    'there was nothing to keep: the value it was given is empty',
  ],
  [
    'a notification is one line, and its link stays whole',
    `notify((await it).b, { do: 'Read it', link: '${link}', why: (await it).a })`,
    { line: 'a b', do: 'Read it', link, why: null },
    { line: 'Put', item: null, open: '#/there' },
    'In your Notifications: a b · Read it',
  ],
  [
    'an address without its scheme leads nowhere',
    `notify('Look', { link: 'a.test' })`,
    undefined,
    null,
    'its link is a.test, which is neither a place in the window (#/…) nor a web link (https://…)',
  ],
  [
    'a message with a blank title is called by its text',
    `foryou({ title: (await it).a, text: 'Hi Ada' }, { why: 'You were asked' })`,
    { item: { title: ' ', text: 'Hi Ada' }, why: 'You were asked' },
    { item: 'i1', open: null },
    'In your For You: Hi Ada',
  ],
  [
    'an id is enough of a message',
    `foryou({ id: 'm1' })`,
    { item: { id: 'm1' }, why: null },
    { item: 'i1', open: null },
    'In your For You: the message',
  ],
  [
    'a record that names nothing is none',
    'foryou({ n: (await it).n })',
    undefined,
    null,
    'there was no message to put in For You: give it input.item, or a message a read gave',
  ],
] as const) {
  test(why, async () => assert.deepEqual(await place(step), { asked, data, words }))
}

for (const [step, asked, words] of [
  ['label((await it).b)', { name: 'a b' }, 'Labeled a b'],
  ['label((await it).a)', undefined, 'there was nothing to label: the value it was given is empty'],
  [`into('Errors', { label: 'Web' })`, { group: 'Errors', label: 'Web' }, 'Into Errors · Web'],
  [`field('page', (await it).a)`, { name: 'page', value: '' }, 'page: '],
  ['hide()', {}, 'Hidden'],
  ['needsYou(false)', { value: false }, 'Can wait'],
  ['needsYou((await it).n)', undefined, 'needsYou takes true or false, and it was given 1'],
  [
    `suggest(reply('${long}', { thread: 't' }))`,
    {
      action: { kind: 'reply', text: long, thread: 't' },
      line: `Reply “${long.slice(0, 60)}”?`,
    },
    `Suggested: Reply “${long.slice(0, 60)}”?`,
  ],
  [
    `suggest(call('send.same', { n: (await it).n }), { line: (await it).b })`,
    { action: { kind: 'call', function: 'send.same', args: { n: 1 } }, line: 'a b' },
    'Suggested: a b',
  ],
  [`react('👀')`, { emoji: '👀' }, 'it was there already'],
  ['reply((await it).b)', { text: 'a b', thread: null }, 'Replied'],
] as const) {
  test(`a rule’s ${step}`, async () =>
    assert.deepEqual(await place(step), { asked, data: null, words }))
}

for (const [step, words] of [
  [`keep('x')`, 'there is no space here to keep it in'],
  [`notify('x')`, 'Notifications are not here to put the line in'],
  [
    `foryou({ id: 'm1' })`,
    "For You is not here: foryou puts an Inbox message in it, and only Inbox's automations have one",
  ],
  ['hide()', "Inbox is not here to take a rule's outs"],
] as const) {
  test(`${step} without its place`, async () => assert.equal((await place(step, {})).words, words))
}

test('a check run hands nothing over, and tells what it would', async () => {
  const handed: { node: string }[] = []
  const { held = [] } = await run(
    `keep(\`Two\\n words\`)
notify('Look', { do: 'Now' })
foryou({ id: 'm1', title: 'Hi' })`,
    {},
    { check: true, outlets: outletsTo(handed) },
    { out: 'optional', events: {} },
  )
  assert.deepEqual(
    held.map(({ would }) => would),
    [
      'would keep “Two words”',
      'would put in your Notifications: Look · Now',
      'would put “Hi” in your For You',
    ],
  )
  assert.deepEqual(handed, [])
})
