import { Me, Reply, Steps } from '#packages/parts/src/chat/index.ts'
import { Fork, Logo, Pulse, took, usd } from '#packages/ui'
import type { LandedChange, ThemeTurn } from '../../../engine/types.ts'
import { LandedChanges } from './landed-changes.tsx'

/** One time that the theme was to change. */
export function Turn(props: { theme: string; turn: ThemeTurn; changes: LandedChange[] }) {
  const { theme, turn, changes } = props
  const { words, picture, file, said: texts, steps, state, line, name, on, logo } = turn
  const carried = [picture, file].flatMap((one) => one?.name ?? [])
  return (
    <article>
      <Me>
        {words}
        {carried.length > 0 && <small>{carried.join(', ')}</small>}
      </Me>
      {steps.length > 0 && (
        <Fork title={`${name} works on it`} state={state} facts={factsOf(turn)}>
          <Steps
            steps={steps.map((step) => ({
              text: [step.tool, step.target].filter(Boolean).join(' '),
              state: step.state,
              secs: step.secs,
            }))}
          />
        </Fork>
      )}
      {texts.length > 0 && <Reply>{texts.join('\n\n')}</Reply>}
      {state === 'working' && steps.length === 0 && <Pulse>{`${name} thinks about it`}</Pulse>}
      {line && <p className={state === 'failed' ? 'k-wrong' : undefined}>{line}</p>}
      <LandedChanges theme={theme} changes={changes} />
      <p className="settings-by">
        <Logo id={logo} size={12} />
        {[name, on, ...factsOf(turn)].join(' · ')}
      </p>
    </article>
  )
}

function factsOf({ secs, cost, plan, state }: ThemeTurn): string[] {
  return [
    state === 'stopped' ? 'stopped' : '',
    secs ? took(secs) : '',
    plan ? 'on your plan' : typeof cost === 'number' ? usd(cost) : '',
  ].filter(Boolean)
}
