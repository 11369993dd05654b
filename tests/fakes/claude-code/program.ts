/* The program that `fakeClaude` puts into a home. */
import { existsSync, writeFileSync } from 'node:fs'
import { createInterface } from 'node:readline'
import { setTimeout as wait } from 'node:timers/promises'
import { playedHelper } from '../helper-program.ts'
import type { FakeClaude, Play } from './fake-claude.ts'

type Fields = Record<string, unknown>

const HELP = `Usage: claude [options] [command] [prompt]

Options:
  --add-dir <directories...>       Additional directories to allow tool access to
  --effort <level>                 Effort level for the current session
                                   (low, medium, high, xhigh, max)
  --input-format <format>          Input format (choices: "text", "stream-json")
  --model <model>                  Model for the current session. Provide an alias (e.g. 'sonnet'
                                   or 'opus') or a full name (e.g. 'claude-sonnet-5-5').
  --permission-mode <mode>         Permission mode to use for the session (choices: "acceptEdits",
                                   "bypassPermissions", "default", "plan")
`

const { fake, args, told: noteTold } = playedHelper<FakeClaude>()

const after = (flag: string) => (args.includes(flag) ? args[args.indexOf(flag) + 1] : undefined)
const refused = Object.entries(fake.refuses ?? {}).find(([flag]) => args.includes(flag))

if (args.includes('--help')) {
  process.stdout.write(fake.help ?? HELP)
} else if (args[0] === 'auth' && args[1] === 'status') {
  const loggedIn = !fake.signedOut
  process.stdout.write(JSON.stringify({ loggedIn, authMethod: loggedIn ? 'claude.ai' : 'none' }))
  process.exitCode = loggedIn ? 0 : 1
} else if (args[0] === 'auth') {
  signIn()
} else if (args.some((arg) => arg.startsWith('--cloud'))) {
  process.stdout.write(fake.cloud?.out ?? '')
  process.stderr.write(fake.cloud?.err ?? '')
  process.exitCode = fake.cloud?.exit ?? 0
} else if (refused) {
  process.stderr.write(`${refused[1]}\n`)
  process.exitCode = 1
} else {
  turn()
}

function signIn() {
  process.stdout.write('Opening https://claude.example/login\r\nPaste the code here > ')
  process.stdin.once('data', (code) => {
    const right = String(code).trim() === 'a-code'
    process.stdout.write(right ? '\nLogin successful.\n' : '\nThat code is wrong.\n')
    process.exit(right ? 0 : 1)
  })
}

function turn() {
  const session_id = after('--resume') ?? `session-${process.pid}`
  const print = (fields: Fields) =>
    process.stdout.write(`${JSON.stringify({ session_id, ...fields })}\n`)
  const plays = [...(fake.plays ?? [])]
  const unread: Fields[] = []
  const replies = new Map<unknown, (response: Fields) => void>()
  let playing = false
  let inputOpen = true
  let uses = 0

  const input = createInterface({ input: process.stdin })
  input.on('line', (line) => {
    const message = JSON.parse(line)
    noteTold(message)
    if (message.type === 'control_response') {
      replies.get(message.response.request_id)?.(message.response.response)
    } else if (message.type === 'control_request') {
      print({ type: 'result', subtype: 'error_during_execution', is_error: true })
      process.exit(0)
    } else {
      unread.push(message)
      if (!playing) playAll()
    }
  })
  input.on('close', () => {
    inputOpen = false
    if (!playing) process.exit(0)
  })

  async function playAll() {
    playing = true
    print({ type: 'system', subtype: 'init', model: after('--model') ?? 'claude-sonnet-5-5' })
    while (unread.length > 0) {
      read(1)
      let said = ''
      let ended = false
      for (const item of plays.shift() ?? ['Hi']) {
        ended ||= typeof item === 'object' && 'type' in item && item.type === 'result'
        if (typeof item === 'string') said = item
        await play(item)
        // Words said meanwhile are read between two steps.
        read(unread.length)
      }
      if (!ended) print({ type: 'result', subtype: 'success', is_error: false, result: said })
      // A driver that has its answer closes the input.
      await wait(20)
    }
    playing = false
    if (!inputOpen) process.exit(0)
  }

  function read(count: number) {
    for (const message of unread.splice(0, count)) print({ ...message, session_id, isReplay: true })
  }

  async function play(item: Play) {
    if (typeof item === 'string') return assistant({ type: 'text', text: item })
    if ('type' in item) return print(item)
    uses += 1
    const id = `use-${process.pid}-${uses}`
    const name = 'asks' in item ? item.asks : item.tool
    const input = item.input ?? {}
    assistant({ type: 'tool_use', id, name, input })
    if (!('asks' in item)) {
      await wait(item.ms ?? 0)
      while (item.until && !existsSync(item.until)) await wait(10)
      if (item.writes)
        writeFileSync(
          String(Reflect.get(input, 'file_path')),
          String(Reflect.get(input, 'content')),
        )
      const extras = item.before === undefined ? {} : { originalFile: item.before }
      return result(id, item.output ?? '', item.failed, extras)
    }
    const reply = await new Promise<Fields>((resolve) => {
      replies.set(id, resolve)
      const request = { subtype: 'can_use_tool', tool_name: name, input, tool_use_id: id }
      print({ type: 'control_request', request_id: id, request })
    })
    const allowed = reply.behavior === 'allow'
    result(id, allowed ? (item.output ?? '') : String(reply.message), !allowed)
  }

  function assistant(item: Fields) {
    print({ type: 'assistant', message: { role: 'assistant', content: [item] } })
  }

  function result(tool_use_id: string, content: string, is_error = false, tool_use_result = {}) {
    const item = { type: 'tool_result', tool_use_id, content, is_error }
    print({ type: 'user', message: { role: 'user', content: [item] }, tool_use_result })
  }
}
