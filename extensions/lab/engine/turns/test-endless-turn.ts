import { test } from 'node:test'
import { inEngine } from '#packages/engine'
import { makeExperiment } from '../places/workspace.ts'
import { lab } from '../state/lab.ts'
import { startLab } from './test-turns.ts'
import { turnIn } from './turn-in.ts'

/** Started on a home, it has Claude Code work in an experiment there, whose id it sends, until it is killed. */
test('an endless turn', async (t) => {
  const { e, newRun } = await startLab(t, process.argv[2] ?? '')
  await inEngine(e, async () => {
    const { id } = await makeExperiment(lab().root, { question: 'Does rain cut sales?' })
    const turn = turnIn(id, { text: 'hello', run: newRun(), by: { helper: 'claude-code' } })
    process.send?.(id)
    await turn
  })
})
