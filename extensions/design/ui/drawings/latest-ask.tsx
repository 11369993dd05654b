import { took } from '#packages/contracts'
import { Label, Press, Pulse, when } from '#packages/ui'
import type { AskView, DesignDetail } from '../../engine/types/views.ts'
import { Picture } from '../live/picture.tsx'
import type { OpenDesign } from '../views.ts'

/** What was last asked for, each with its idea as it is drawn. What came stands above already. */
export function LatestAsk(props: {
  design: DesignDetail
  ask: AskView
  theme: 'light' | 'dark'
  open: OpenDesign
}) {
  const { design, ask, theme, open } = props
  const { id, words, at, who, how, count, more, state, by } = ask
  const isWorking = state === 'working'
  const candidates = ask.candidates.filter((one) => isWorking || one.state !== 'done')
  return (
    <section>
      <Label aside={count}>Last asked</Label>
      <p>{words}</p>
      <p className="design-quiet">{[who, when(at), how].join(' · ')}</p>
      {candidates.length > 0 && (
        <ul className="design-drawings">
          {candidates.map(({ id: candidate, name, idea, line, secs, picture, why, state: its }) => (
            <li key={candidate}>
              <div className={`design-paper ${theme}`}>
                {picture ? (
                  <Picture src={picture} alt={name} />
                ) : its === 'drawing' ? (
                  <Pulse>Drawing</Pulse>
                ) : (
                  <span className="design-none">
                    {why ?? (its === 'waiting' ? 'Waits its turn' : '')}
                  </span>
                )}
              </div>
              <div className="design-about">
                <span>
                  <b>{name}</b>
                  {idea && <small>{idea}</small>}
                  <small>
                    {[line !== idea && line, secs && took(secs)].filter(Boolean).join(' · ')}
                  </small>
                </span>
              </div>
              {its === 'failed' && (
                <div className="design-presses">
                  <Press
                    kind="quiet sm"
                    label="Draw it again"
                    on={!isWorking}
                    onPress={() => open.post(['svg', 'again'], { ask: id, candidate })}
                  />
                  <Press
                    kind="quiet sm"
                    label="Put it away"
                    onPress={() => open.post(['svg', 'dismiss'], { ask: id, candidate })}
                  />
                </div>
              )}
            </li>
          ))}
        </ul>
      )}
      {isWorking ? (
        !design.drawing && <Press kind="sm" label="Stop" onPress={() => open.post('stop')} />
      ) : (
        <Press
          kind="sm"
          label={more}
          onPress={() =>
            open.post('change', {
              request: words,
              as: 'more',
              from: ask.from,
              who: by,
              count: ask.n,
            })
          }
        />
      )}
    </section>
  )
}
