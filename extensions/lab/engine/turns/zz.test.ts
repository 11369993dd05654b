import { execFileSync } from 'node:child_process'
import { mkdtempSync, realpathSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { helperAllow } from '#packages/agent'
import { inEngine } from '#packages/engine'
import { MODEL, testApp } from '#packages/engine/test-app.ts'
import { find, helperEnv, loginPath } from '#packages/os'
import { fakeClaude } from '../../../../tests/fakes/claude-code/fake-claude.ts'
import { agent } from '../../agent/index.ts'
import { openSession } from '../places/sessions.ts'
import { makeExperiment } from '../places/workspace.ts'
import { lab } from '../state/lab.ts'
import { openHand } from './hand/hand.ts'
import { HAND_COMMANDS } from './hand/write-shim.ts'
import { stateFor } from './state-for.ts'

process.env.TESSARY_GIT ??= find('git') ?? ''
test('turn', async (t) => {
  const home = realpathSync(mkdtempSync(join(tmpdir(), 'lab-zz-')))
  const claude = fakeClaude(home)
  const { e, model } = await testApp(t, 'extensions/lab', { home })
  t.after(() => rmSync(home, { recursive: true, force: true }))
  await inEngine(e, async () => {
    const { id, pile } = await makeExperiment(lab().root, { question: 'Q one' })
    const start1 = () =>
      e.runs.start({ app: 'lab', function: 'lab.task', origin: 'button', what: 'A turn' }).id
    const hand = await openHand(id, pile, () => ({ who: 'x' }))
    await e.agents.turn(agent, {
      run: start1(),
      session: openSession(id),
      text: 'hello',
      state: stateFor(id, 'helper'),
      folders: [pile],
      runner: {
        kind: 'helper',
        helper: 'claude-code',
        model: 'opus',
        tier: 'subscription',
        name: 'Claude Code',
      } as never,
      helper: {
        allow: [...helperAllow(), ...HAND_COMMANDS.map((n) => `Bash(${n}:*)`)],
        env: helperEnv({ ...process.env, ...hand.env(await loginPath()) }),
      },
    })
    const start = claude.starts().at(-1)
    console.log(
      start?.folder === pile,
      start?.args.join(' ').slice(0, 900),
      start?.env.LAB_HAND_PASS,
      start?.env.PATH?.slice(0, 200),
    )
    console.log(start?.args.join(' ').slice(-900))
    console.log(
      execFileSync('sh', ['-c', 'command -v python; python -m json.tool || true'], {
        env: start?.env,
      }).toString(),
    )
    await hand.close()
    model.otherwise?.('It does.' as never)
    const out = await e.agents.turn(agent, {
      run: start1(),
      session: openSession(id),
      text: 'hello',
      state: stateFor(id, 'builtin'),
      folders: [pile],
      runner: { kind: 'builtin', model: MODEL } as never,
    })
    console.log(
      out.text,
      out.ended,
      (model.chats as any).at?.(-1)?.tools?.map((x: any) => x.function?.name),
    )
  })
})
