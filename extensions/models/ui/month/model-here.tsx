import { Fragment } from 'react'
import { sizeWords } from '#packages/parts/src/chat/size-words.ts'
import { call, Pill, Press, say, when } from '#packages/ui'
import type { ShelfCard } from '../../engine/types.ts'

const TONES = { yes: 'ok', tight: 'warn', no: 'bad' } as const

/** One model on this computer, with the name that it is used by. */
export function ModelHere({ model }: { model: ShelfCard }) {
  const { id, name, kind, mark, source, size, licence, where, used, runs, runsWords } = model
  const { runner, score, experiment, classifies, use } = model
  const facts: Record<string, string | undefined | false> = {
    'Used as': `${use.name} (${use.origin})`,
    // A program’s own models are told by its mark.
    'Comes from': !source.startsWith(`${kind}:`) && source !== where && source,
    Lies: where.toLowerCase() !== mark.toLowerCase() && where,
    Size: size === null ? undefined : sizeWords(size),
    Licence: licence ?? undefined,
    'Used last': used === null ? 'never' : when(used),
    Tells: classifies?.join(', '),
    Score:
      score === undefined
        ? undefined
        : typeof score === 'object'
          ? JSON.stringify(score)
          : String(score),
    'Runs through': runner,
    Experiment: typeof experiment === 'string' && experiment,
  }

  async function remove() {
    const { summary } = await call('models.local', { action: 'remove', model: use.name })
    say({ line: summary })
  }
  return (
    <section className="k-card" aria-label={name}>
      <header>
        <h3>{name}</h3>
        <span className="models-presses">
          {mark && <Pill>{mark}</Pill>}
          <Pill tone={TONES[runs]}>{runsWords}</Pill>
        </span>
      </header>
      <dl className="k-facts">
        {Object.entries(facts).map(
          ([fact, words]) =>
            words && (
              <Fragment key={fact}>
                <dt>{fact}</dt>
                <dd>{words}</dd>
              </Fragment>
            ),
        )}
      </dl>
      {kind === 'ollama' && (
        <Press key={id} label="Remove from this computer" kind="quiet sm" onPress={remove} />
      )}
    </section>
  )
}
