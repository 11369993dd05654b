import { parse } from 'acorn'
import { compile, type WorldFn } from '#packages/workflow'

/*
 * Compiling a program of 300 lines, which a maker agent waits for at each of its saves and a screen
 * at each look. It can’t take less than parsing the text does, which is measured beside it; more
 * than 20 ms would be felt.
 */

const TIMES = 200

const functions: Record<string, WorldFn> = {
  'web.read': { params: { url: { type: 'string' } }, changes: false },
}
const program = [
  "const start = param('start', { description: 'Where to begin' })",
  "const page0 = call('web.read', { url: start })",
  ...Array.from({ length: 74 }, (_, n) => [
    `const page${n + 1} = call('web.read', { url: (await page${n}).next })`,
    `if ((await page${n}).state === 'new') {`,
    `  notify(\`Found \${(await page${n}).title}\`)`,
    '}',
  ]).flat(),
  'out(await page74)',
].join('\n')

function median(work: () => void): number {
  const taken = Array.from({ length: TIMES }, () => {
    const from = performance.now()
    work()
    return performance.now() - from
  })
  return taken.sort((a, b) => a - b)[TIMES >> 1] ?? Number.NaN
}

const result = compile(program, functions)
if (!result.ok) throw new Error(result.error)
const options = { ecmaVersion: 'latest', sourceType: 'module', locations: true } as const
const parsing = median(() => parse(program, { ...options, allowAwaitOutsideFunction: true }))
const compiling = median(() => compile(program, functions))
console.log(
  `compile ${program.split('\n').length} lines: ${compiling.toFixed(1)} ms, ${(compiling / parsing).toFixed(1)} times its parsing`,
)
