import { Btn, go, Press, when } from '#packages/ui'
import type { LibraryCard } from '../../engine/types.ts'
import { addModel } from '../press-models.ts'

type Could = NonNullable<LibraryCard['gone']>['could'][number]

/** Nothing runs the model: who could. */
export function Nowhere(props: {
  id: string
  gone: NonNullable<LibraryCard['gone']>
  go(route: string): void
}) {
  const { id, gone, go: lead } = props
  const { could, was } = gone
  return (
    <section className="k-card models-nowhere">
      <p>
        Nothing runs it now.
        {was && ` It ran on ${was.name} until ${when(was.at)}.`}
      </p>
      <div className="models-presses">
        {could.map((one) => (
          <CouldPress key={one.id} id={id} could={one} lead={lead} />
        ))}
      </div>
    </section>
  )
}

function CouldPress(props: { id: string; could: Could; lead(route: string): void }) {
  const { id, could, lead } = props
  const { id: provider, name, here, way } = could
  if (!here) {
    const place = `#/settings/accounts/add/${encodeURIComponent(provider)}`
    return <Btn onClick={() => go(place)}>{`Connect ${name}`}</Btn>
  }
  // Only a list knows the model by the library’s own id.
  if (way === 'list') {
    return <Press label={`Add it from ${name}`} onPress={() => addModel({ provider, model: id })} />
  }
  return <Btn onClick={() => lead(`add/${encodeURIComponent(provider)}`)}>{`Look in ${name}`}</Btn>
}
