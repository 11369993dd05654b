/* The program that `fakeCodex` puts into a home. */
import { playedHelper } from '../helper-program.ts'
import type { FakeCodex } from './fake-codex.ts'
import { serve } from './serve.ts'

const { fake, args, told } = playedHelper<FakeCodex>()
const command = args.join(' ')

if (command === 'app-server --help') {
  process.stdout.write(fake.help ?? 'Usage: codex app-server [OPTIONS]\n')
} else if (command === 'debug models --bundled') {
  process.stdout.write(JSON.stringify({ models: fake.models ?? [] }))
} else if (command === 'login status') {
  process.stderr.write(`WARNING: no color\n${fake.status ?? 'Logged in using ChatGPT'}\n`)
} else if (args[0] === 'login') {
  process.stdout.write('Open \x1b[94mhttps://codex.example/device\x1b[0m\nEnter AB12-CD34E\n')
  process.stderr.write('Successfully logged in\n')
} else if (fake.dies) {
  process.stderr.write(fake.dies)
} else {
  serve(fake, told)
}
