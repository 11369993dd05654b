import { count, usd } from '#packages/contracts'
import { Btn, go, Pill, Press, when } from '#packages/ui'
import type { DesignDetail, VersionEntry } from '../../engine/types/views.ts'
import { place } from '../places.ts'
import type { OpenDesign } from '../views.ts'
import { whoWords } from './who-words.ts'

/** Every version, newest first. Going back makes a new one, so nothing is lost. */
export function Versions({ design, open }: { design: DesignDetail; open: OpenDesign }) {
  const { versions, undo, drawing, version } = design
  if (versions.length === 0) return <p className="design-quiet">No version yet.</p>
  return (
    <>
      {undo && (
        <div className="design-presses">
          <Press kind="sm" label="Undo" onPress={() => open.post('undo')} />
          <small>{undo}</small>
        </div>
      )}
      <ol className="design-versions">
        {versions.map((one) => (
          <li key={one.n}>
            <Version version={one} design={design} />
            {one.n === version ? (
              <Pill tone="ok">Now</Pill>
            ) : (
              <span className="design-presses">
                {!design.svg && (
                  <Btn
                    kind="quiet sm"
                    onClick={() => go(place(design.id, 'version', String(one.n)))}
                  >
                    See it
                  </Btn>
                )}
                <Press
                  kind="quiet sm"
                  label="Go back"
                  on={!drawing}
                  onPress={() => open.post('back', { n: one.n })}
                />
              </span>
            )}
          </li>
        ))}
      </ol>
    </>
  )
}

function Version({ version, design }: { version: VersionEntry; design: DesignDetail }) {
  const {
    n,
    who,
    model,
    line,
    request,
    changes,
    screens,
    components,
    colours,
    at,
    usd: cost,
  } = version
  const names = screens.map((id) => design.screens.find((one) => one.id === id)?.name ?? id)
  const facts = [
    `Version ${n}`,
    whoWords(who),
    model !== who && model,
    when(at),
    cost !== undefined && usd(cost),
    version.backTo !== undefined && `as version ${version.backTo}`,
  ]
  const touched = [
    ...names,
    components.length > 0 && count(components.length, 'component'),
    colours && 'colours and type',
  ]
  return (
    <details>
      <summary>
        <b>{line}</b>
        <small>{facts.filter(Boolean).join(' · ')}</small>
      </summary>
      {request && <p>You asked: {request}</p>}
      {changes.length > 0 && (
        <ul>
          {changes.map((change) => (
            <li key={change}>{change}</li>
          ))}
        </ul>
      )}
      {touched.some(Boolean) && <small>Changed {touched.filter(Boolean).join(', ')}</small>}
    </details>
  )
}
