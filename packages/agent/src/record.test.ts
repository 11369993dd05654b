import assert from 'node:assert/strict'
import { it } from 'node:test'
import { openStore, type Store } from '#packages/store'
import { inChat } from './in-chat.ts'
import { assemble, record, tokensOf, transcriptOf } from './record.ts'
import type { ChatRecord, ChatView, LoopMessage, NewChatEntry } from './types.ts'

let store: Store
let chat: ChatRecord

/** Each has a store of its own. Hooks would run for every test of the process, whatever its file. */
function test(name: string, run: () => void) {
  it(name, () => {
    store = openStore({ memory: true })
    chat = record(store)
    try {
      run()
    } finally {
      store.close()
    }
  })
}

type Written<Row = NewChatEntry> = Row extends { chat: string } ? Omit<Row, 'chat'> : never

const write = (...entries: Written[]) =>
  entries.map((entry) => chat.add({ chat: 'a', ...entry } as NewChatEntry))
const call = (id: string) => ({ id, name: 'draw', args: { n: 1 } })
const called = (id: string): Written => ({ kind: 'call', call: call(id) })
const result = (id: string): Written => ({ kind: 'result', call: call(id), result: `did ${id}` })
const user = (text: string, more = {}): Written => ({ kind: 'user', text, ...more })
const answer = (text: string, more = {}): Written => ({ kind: 'assistant', text, ...more })

/** "assistant Drawing. [c1]", with the calls made and the pictures sent. */
function wordsOf(message: LoopMessage) {
  const calls = message.role === 'assistant' ? message.calls?.map(({ id }) => id) : undefined
  const images = 'images' in message ? message.images : undefined
  const id = message.role === 'tool' ? ` ${message.callId}` : ''
  const marks = [calls && ` [${calls}]`, images && ` <${images}>`].filter(Boolean).join('')
  return `${message.role}${id} ${message.content}${marks}`
}
const sent = () => assemble('Be kind.', chat.live('a')).map(wordsOf).slice(1)

for (const [why, entries, messages] of [
  [
    'a round of two calls, each with its result',
    [user('hi'), answer('Drawing.'), called('1'), result('1'), called('2'), result('2')],
    ['user hi', 'assistant Drawing. [1]', 'tool 1 did 1', 'assistant  [2]', 'tool 2 did 2'],
  ],
  [
    'steps that ran side by side, with words said between',
    [answer(''), called('1'), called('2'), user('in blue'), result('2'), result('1')],
    ['assistant  [1,2]', 'tool 2 did 2', 'tool 1 did 1', 'user in blue'],
  ],
  [
    'a call that never got a result, and a later one with its id',
    [called('1'), answer('Sorry.'), user('again'), called('1'), result('1')],
    [
      'assistant  [1]',
      'tool 1 error: this call ended without a result.',
      'assistant Sorry.',
      'user again',
      'assistant  [call00002]',
      'tool call00002 did 1',
    ],
  ],
  [
    'the call of a press, under an id that every service takes',
    [user('Bake'), called('press-1'), result('press-1')],
    ['user Bake', 'assistant  [call00001]', 'tool call00001 did press-1'],
  ],
  [
    'a result whose call was lost',
    [user('hi'), result('1')],
    ['user hi', 'assistant  [1]', 'tool 1 did 1'],
  ],
  [
    'an answer with neither words nor calls is left out',
    [user('hi'), answer(''), user('hello?')],
    ['user hi', 'user hello?'],
  ],
  [
    'words keep their pictures until they are answered, and the last ones always',
    [
      user('zero', { images: ['z.png'] }),
      answer('Nice.'),
      user('one', { images: ['a.png'] }),
      answer('I look it up.'),
      called('1'),
      result('1'),
      user('two', { images: ['b.png', 'c.png'] }),
      user('three', { images: ['d.png'] }),
      { kind: 'wake', text: 'back' },
      user('waits', { steer: {} }),
    ],
    [
      'user zero\n(A picture was attached here.)',
      'assistant Nice.',
      'user one <a.png>',
      'assistant I look it up. [1]',
      'tool 1 did 1',
      'user two <b.png,c.png>',
      'user three <d.png>',
      'user back',
    ],
  ],
  [
    'marks of apps and spaces are nobody’s words',
    [
      { kind: 'system', text: 'mark' },
      { kind: 'unlock', space: 's', text: 'Attic' },
      { kind: 'lock', space: 's', text: 'Attic' },
      { kind: 'note', text: '' },
      { kind: 'note', text: 'Undone.' },
    ],
    ['user Undone.'],
  ],
] satisfies [string, Written[], string[]][]) {
  test(`what a model is sent: ${why}`, () => {
    write(...entries)
    assert.deepEqual(sent(), messages)
  })
}

test('words said during a turn stand where the model read them', () => {
  const [, steer, next] = write(
    user('draw'),
    user('in blue', { steer: {} }),
    user('and big', { steer: {} }),
    answer('Drawing.'),
    called('1'),
  )
  assert.deepEqual(sent().slice(0, 2), ['user draw', 'assistant Drawing. [1]'])
  const [last] = write(result('1'))
  write(answer('Done.'))
  chat.markSteer(steer?.id ?? '', { step: 1, after: last?.id ?? '' })
  chat.markSteer(next?.id ?? '', { next: true })
  assert.deepEqual(sent(), [
    'user draw',
    'user and big',
    'assistant Drawing. [1]',
    'tool 1 did 1',
    'user in blue',
    'assistant Done.',
  ])
})

test('a chat goes on from its summary', () => {
  const [first] = write(user('hi', { exchange: 1 }), user('more', { exchange: 2 }))
  write({ kind: 'summary', text: 'They greeted.', through: first?.id ?? '' })
  assert.deepEqual(sent(), [
    'user This chat continues from a summary of what came before.\n\nThey greeted.',
    'assistant Understood. I go on from there.',
    'user more',
  ])
})

test('a summary that took the person’s message stands with it', () => {
  const [said] = write(user('draw', { exchange: 1, images: ['a.png'] }), answer('Drawing.'))
  write({ kind: 'summary', text: 'They draw.', through: said?.id ?? '' })
  const head =
    'user This chat continues from a summary of what came before.\n\nThey draw.\n\n' +
    'Their latest message, as they wrote it:\n\ndraw'
  assert.deepEqual(sent(), [`${head} <a.png>`, 'assistant Drawing.'])
  write(user('in blue', { steer: {} }))
  assert.deepEqual(sent(), [`${head} <a.png>`, 'assistant Drawing.'], 'while others wait')
  write(user('thanks', { exchange: 2 }))
  assert.equal(sent()[1], 'assistant Understood. I go on from there.')
})

test('whatever happens to a chat, it is sent as if it was read for the first time', () => {
  const turn = (exchange: number, opening: Written) => [
    { ...opening, exchange },
    ...[answer('Drawing.'), called('call_0'), result('call_0'), answer('Done.')],
  ]
  const image = { images: ['a.png'] }
  const [first] = write(...turn(1, user('draw', image)))
  const [second] = write(...turn(2, user('again', image)))
  function rewrite(id: string) {
    const { entries } = chat.sessions
    const entry = entries.get(id)
    if (entry) entries.put({ ...entry, text: 'rewritten' } as typeof entry)
  }
  const steps: [string, () => void][] = [
    ['a turn of the person', () => write(...turn(3, user('bigger', image)))],
    ['one that work woke', () => write(...turn(4, { kind: 'wake', text: 'back' }))],
    ['one that failed', () => write(user('and?', { exchange: 5 }), { kind: 'failed' })],
    ['one after it', () => write(...turn(6, user('smaller')))],
    ['one that was stopped', () => write(user('this one', { exchange: 7, ...image }))],
    ['what came after that', () => write(user('in blue, please', { exchange: 8 }))],
    ['its answer', () => write(answer('Drawn.', { exchange: 8 }))],
    ['an entry rewritten', () => rewrite(second?.id ?? '')],
    ['one gone', () => chat.sessions.entries.del(second?.id ?? '')],
    ['a fold', () => write({ kind: 'summary', text: 'They draw.', through: first?.id ?? '' })],
    ['the turn after it', () => write(...turn(9, user('in blue')))],
    ['and the next', () => write(...turn(10, user('thanks')))],
  ]
  for (const [what, happens] of steps) {
    happens()
    const messages = assemble('Be kind.', chat.live('a'))
    const { entries, ...live } = chat.sessions.live('a')
    const anew = { ...live, entries: entries.map(inChat) }
    assert.deepEqual(messages, assemble('Be kind.', anew as ChatView), what)
  }
})

test('the system text names the spaces in force', () => {
  write(
    { kind: 'unlock', space: 's', text: 'Attic', lines: ['12 boxes', 'a lamp'] },
    { kind: 'unlock', space: 't', text: 'Cellar' },
  )
  assert.equal(
    assemble('Be kind.', chat.live('a'), 'look_in')[0]?.content,
    `Be kind.

Spaces unlocked in this chat:
Attic:
- 12 boxes
- a lamp
Cellar:
- Nothing read into it yet.
look_in(space, words) searches what a space holds, and gives the passages with where they came from.`,
  )
})

test('the transcript, and the rough count of its messages', () => {
  write(user('hi'), answer('Drawing.'), called('1'), result('1'))
  const messages = assemble('Be kind.', chat.live('a'))
  assert.equal(
    transcriptOf(messages),
    '[person]\nhi\n\n[assistant]\nDrawing.\n[calls] draw({"n":1})\n\n[result of draw]\ndid 1',
  )
  const calls = JSON.stringify([call('1')])
  assert.equal(tokensOf(messages), Math.ceil(`Be kind.hiDrawing.did 1${calls}`.length / 4))
})
