import type { TalkTurn } from '#packages/agent/src/inside/types.ts'
import { count } from '#packages/contracts'
import { Dialog, Fork, took, usd, when } from '#packages/ui'
import { modelName } from './model-choice.ts'
import { traceLines } from './trace-lines.ts'
import { useModels } from './use-models.ts'

/** What happened in each turn, the newest first: who was asked, what was called, what it cost. */
export function Inspector({ turns, onClose }: { turns: readonly TalkTurn[]; onClose(): void }) {
  return (
    <Dialog title="Inspector" wide onClose={onClose}>
      {turns.toReversed().map((turn) => (
        <Turn key={turn.run} turn={turn} />
      ))}
    </Dialog>
  )
}

function Turn({ turn }: { turn: TalkTurn }) {
  const models = useModels(true)
  const { asked, model, state, started, ended, calls, cost } = turn
  const time = ended === undefined ? [] : [took(Math.max(1, Math.round((ended - started) / 1000)))]
  return (
    <section className="c-write-turn">
      <h3>{asked}</h3>
      <p>
        {[
          when(started),
          modelName(models, model),
          state,
          ...time,
          count(calls, 'call'),
          usd(cost),
        ].join(' · ')}
      </p>
      {traceLines(turn).map(({ text, facts, failed, detail }, at) => (
        <Fork
          // biome-ignore lint/suspicious/noArrayIndexKey: lines are only ever added at the end
          key={at}
          title={text}
          state={failed ? 'failed' : 'done'}
          facts={facts}
        >
          {detail && <pre>{detail}</pre>}
        </Fork>
      ))}
    </section>
  )
}
