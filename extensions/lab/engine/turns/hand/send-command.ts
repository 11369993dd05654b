import { request } from 'node:http'
import { EXIT_MARK } from './exit-mark.ts'

/*
 * The program behind `python` in a coding helper’s shell. It sends its folder and arguments to the
 * hand, prints the lines that come back, and ends with the code in the last one.
 */

const { LAB_HAND, LAB_HAND_PASS } = process.env

/** What may be the last line: a program can print one like it. */
let last: string | undefined

function print(line: string) {
  if (last !== undefined) process.stdout.write(`${last}\n`)
  last = line.startsWith(`${EXIT_MARK} `) ? line : undefined
  if (last === undefined) process.stdout.write(`${line}\n`)
}

function fail() {
  process.stderr.write('Lab’s python isn’t there: it runs only while a turn goes on.\n')
  process.exitCode = 1
}

function send(hand: string) {
  const headers = { authorization: `Bearer ${LAB_HAND_PASS}` }
  // With an agent of its own it goes through no proxy.
  const post = request(`${hand}/run`, { method: 'POST', headers, agent: false }, (answer) => {
    if (answer.statusCode !== 200) return fail()
    let rest = ''
    answer.setEncoding('utf8')
    answer.on('data', (text: string) => {
      const lines = (rest + text).split('\n')
      rest = lines.pop() ?? ''
      for (const line of lines) print(line)
    })
    answer.on('end', () => {
      if (last === undefined) return fail()
      process.exitCode = Number(last.slice(EXIT_MARK.length))
    })
    answer.on('error', fail)
  })
  post.on('error', fail)
  post.end([process.cwd(), ...process.argv.slice(2), ''].join('\0'))
}

if (LAB_HAND) send(LAB_HAND)
else fail()
