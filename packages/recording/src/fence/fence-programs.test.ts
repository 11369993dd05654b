import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { LineHearer, ProgramResult, Programs } from '#packages/engine'
import { DEMO_ACCOUNTS } from './accounts.ts'
import { checkGh } from './check-gh.ts'
import { fencePrograms } from './fence-programs.ts'

const WHY =
  'Refused by the flow’s fence: gh: gh runs only `api` under a flow (in lumenfold-demo), never another command.'
const REFUSED = { code: 126, out: '', err: `${WHY}\n` }
const MINE = '{"full_name":"lumenfold-demo/web"}'
const OTHER = '{"full_name":"ada/web"}'

/** Programs that all answer the same, and note how they were started. */
function playedPrograms(result: Partial<ProgramResult>) {
  const starts: string[] = []
  const answer = async (command: string, args: string[]): Promise<ProgramResult> => {
    starts.push([command, ...args].join(' '))
    return { code: 0, out: '', err: '', ...result }
  }
  const programs: Programs = {
    exec: answer,
    spawn(command, args) {
      const hearers: LineHearer[] = []
      const done = answer(command, args).then((end) => {
        for (const hearer of hearers) hearer(end.out)
        return end
      })
      return { onLine: (hearer) => void hearers.push(hearer), done, stop() {}, running: () => true }
    },
  }
  return { programs, starts }
}

/** What a program answers, run to its end and heard while it runs. */
async function both(programs: Programs, command: string, args: string[]) {
  const lines: unknown[][] = []
  const run = programs.spawn(command, args)
  run.onLine(() => {
    throw new Error('a hearer’s own fault')
  })
  run.onLine((...heard) => void lines.push(heard))
  return { exec: await programs.exec(command, args), spawn: await run.done, lines }
}

for (const askAnyway of [false, true]) {
  test(`a refused program answers why${askAnyway ? ', and is asked all the same' : ''}`, async (t) => {
    t.mock.method(console, 'error', () => {})
    const { programs, starts } = playedPrograms({ out: 'secret' })
    const refused: string[] = []
    const fence = fencePrograms(programs, DEMO_ACCOUNTS, {
      askAnyway,
      onRefuse: (line) => void refused.push(line),
    })
    const answers = await both(fence, 'gh', ['pr', 'list'])
    assert.deepEqual(answers, { exec: REFUSED, spawn: REFUSED, lines: [[WHY, true]] })
    assert.deepEqual(refused, [WHY, WHY])
    assert.deepEqual(starts, askAnyway ? ['gh pr list', 'gh pr list'] : [])
  })
}

test('what a recording lacks stays refused', async () => {
  const miss = () => {
    throw new Error('not recorded')
  }
  const fence = fencePrograms({ exec: miss, spawn: miss }, DEMO_ACCOUNTS, { askAnyway: true })
  assert.deepEqual(await fence.exec('gh', ['pr', 'list']), REFUSED)
  assert.deepEqual(await fence.spawn('gh', ['pr', 'list']).done, REFUSED)
})

for (const [out, code, filtered, why] of [
  [`[${MINE},${OTHER}]`, 0, `[${MINE}]\n`, 'others’ items go'],
  [`[${MINE},${OTHER}]`, 1, `[${MINE}]\n`, 'they go from a failure too'],
  [`[${OTHER},`, 1, '', 'half a list can’t be filtered'],
  ['no JSON', 0, '', 'nor can this'],
] as const) {
  test(`a list at GitHub: ${why}`, async (t) => {
    t.mock.method(console, 'error', () => {})
    const fence = fencePrograms(playedPrograms({ out, code }).programs, DEMO_ACCOUNTS)
    const answers = await both(fence, 'gh', ['api', 'user/repos'])
    const answer = { code, out: filtered, err: '' }
    const lines = filtered ? [[filtered.trim(), false]] : []
    assert.deepEqual(answers, { exec: answer, spawn: answer, lines })
  })
}

test('a search is sent into the organisation, and its failure comes back whole', async () => {
  const { programs, starts } = playedPrograms({ out: '{"message":"No."}', code: 1 })
  const fence = fencePrograms(programs, DEMO_ACCOUNTS)
  const { out } = await fence.exec('gh', ['api', 'search/issues?q=x'])
  assert.equal(out, '{"message":"No."}')
  assert.deepEqual(starts, ['gh api search/issues?q=x%20org%3Alumenfold-demo'])
})

for (const [result, message] of [
  [{ out: 'Ada\n' }, undefined],
  [{ out: 'eve\n' }, /signed in as another login than the one the flow’s fence allows \(ada\)$/],
  [{ out: '\n' }, /didn’t say who it is signed in as/],
  [{ out: 'ada', code: 4 }, /didn’t say who it is signed in as/],
] as const) {
  test(`gh is checked: ${JSON.stringify(result)}`, async () => {
    const { programs, starts } = playedPrograms(result)
    const checked = checkGh(programs, { gh: 'ada' })
    await (message ? assert.rejects(checked, { name: 'FenceRefused', message }) : checked)
    assert.deepEqual(starts, ['gh api user --jq .login'])
    await checkGh(programs, {})
    assert.equal(starts.length, 1, 'nobody is asked when no login is allowed')
  })
}
