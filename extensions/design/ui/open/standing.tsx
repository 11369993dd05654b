import { count, took } from '#packages/contracts'
import { Btn, go, MARKS, MarkBtn, Press, Progress, Pulse } from '#packages/ui'
import type { DesignDetail } from '../../engine/types/views.ts'
import type { WhoPick } from '../../engine/types/who.ts'
import { place } from '../places.ts'
import { useShared } from '../shared.ts'
import { useWho } from '../use-who.ts'
import type { OpenDesign } from '../views.ts'

/** What is being drawn, why the last draw failed, or what waits for the person to pick. */
export function Standing({ design, open }: { design: DesignDetail; open: OpenDesign }) {
  const { drawing, error, wider, options, build } = design
  const { who } = useWho(design)
  /** The failure that the person has read. */
  const [aside, setAside] = useShared<number>(`${design.id} aside`)
  if (drawing) {
    const { what, by, progress, left, steps, next } = drawing
    const step = steps.at(-1)?.text
    return (
      <section className="design-standing" aria-label={what}>
        <div>
          <Pulse>{what}</Pulse>
          <small>
            {[by, `about ${took(left)} left`, next && `then ${next}`].filter(Boolean).join(' · ')}
          </small>
          <Progress part={progress} label={what} />
          {step && step !== what && <small>{step}</small>}
        </div>
        <Press kind="sm" label="Stop" onPress={() => open.post('stop')} />
      </section>
    )
  }
  if (error && error.at !== aside) {
    const { line, quote, say, fix, request, scope, add, at } = error
    const builtIn = design.choices.groups
      .flatMap(({ rows }) => rows)
      .find(({ by, off }) => by === 'builtin' && !off)
    const again = (by: WhoPick | undefined) =>
      add
        ? open.post('targets', { add, who: by })
        : open.post('change', { request, scope, who: by, on: design.on })
    return (
      <section className="design-standing bad" role="alert">
        <div>
          <b>{line}</b>
          {say && <p>{say}</p>}
          {quote && <blockquote>“{quote}”</blockquote>}
          <small title={request}>You asked for: {request}</small>
        </div>
        {fix.act === 'settings' ? (
          <Btn kind="sm" onClick={() => go('#/settings/spending')}>
            {fix.label}
          </Btn>
        ) : (
          <Press
            kind="sm"
            label={fix.act === 'builtin' && !builtIn ? 'Ask again' : fix.label}
            note={fix.act === 'builtin' ? builtIn?.price : undefined}
            onPress={() =>
              again(
                fix.act === 'builtin' && builtIn
                  ? { drawnBy: builtIn.by, model: builtIn.model }
                  : who,
              )
            }
          />
        )}
        <MarkBtn mark={MARKS.CLOSE} label="Lay it aside" onClick={() => setAside(at)} />
      </section>
    )
  }
  if (wider) {
    return (
      <section className="design-standing">
        <div>
          <b>{wider.why}</b>
          <small>Nothing was changed yet.</small>
        </div>
        <Press
          kind="sm"
          label="Change the whole design"
          onPress={() =>
            open.post('change', {
              request: wider.request,
              scope: { kind: 'project' },
              who,
              on: design.on,
            })
          }
        />
      </section>
    )
  }
  if (options) {
    return (
      <section className="design-standing">
        <div>
          <b>{count(options.options.length, 'option')} to pick from</b>
          <small>{options.request}</small>
        </div>
        <Btn kind="sm" onClick={() => go(place(design.id, 'compare'))}>
          Compare them
        </Btn>
      </section>
    )
  }
  // How the building itself goes, Code tells: see the page “Build it”.
  if (build?.state === 'looking' || build?.state === 'failed') {
    const isLooking = build.state === 'looking'
    return (
      <section className={isLooking ? 'design-standing' : 'design-standing bad'}>
        <div>
          <b>{isLooking ? 'Code looks where to build it' : 'Building it failed'}</b>
          {build.name && <small>{build.name}</small>}
        </div>
        <Btn kind="sm" onClick={() => go(place(design.id, 'build'))}>
          See how it stands
        </Btn>
      </section>
    )
  }
}
