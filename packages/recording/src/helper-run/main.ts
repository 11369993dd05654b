import { readFileSync } from 'node:fs'
import { playRun } from './play-run.ts'
import { recordRun } from './record-run.ts'

/*
 * Runs in a coding helper’s place, once for each start of it: "record" or "play", the path of a
 * `WrapperConfig`, and the helper’s own arguments.
 */
async function main([mode, config = '', ...args]: string[]) {
  const run = mode === 'play' ? playRun : recordRun
  const code = await run(JSON.parse(readFileSync(config, 'utf8')), args)
  // What was printed last may still be on its way.
  await Promise.all([process.stdout, process.stderr].map(flushed))
  process.exit(code)
}

function flushed(stream: NodeJS.WriteStream): Promise<unknown> {
  return new Promise((resolve) => stream.write('', resolve))
}

// Nobody may read any more.
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {})

main(process.argv.slice(2)).catch((error) => {
  process.stderr.write(`${error instanceof Error ? error.message : error}\n`, () => process.exit(1))
})
