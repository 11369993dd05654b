import { Btn, Failed, request, routeOf, usePress } from '#packages/ui'
import type { SpaceList, SpaceView } from '../../engine/types.ts'
import { Lots } from './lots.tsx'

/** A name that keeps coming up could be a space. */
export function SuggestedSpace(props: {
  suggestion: NonNullable<SpaceList['suggestion']>
  go(route: string): void
  onDismissed(list: SpaceList): void
}) {
  const { suggestion, go, onDismissed } = props
  const { name, why, lots } = suggestion
  const { press, busy, problem } = usePress()

  async function make() {
    const { id } = await request<SpaceView>('POST', '/spaces/suggestion/make')
    go(routeOf(id))
  }
  const dismiss = async () => onDismissed(await request('POST', '/spaces/suggestion/dismiss'))
  return (
    <section className="spaces-suggested" aria-label={`A space for ${name}?`}>
      <div>
        <h2>A space for {name}?</h2>
        <p>{why}. They would be in it, and stay where they are.</p>
        <Lots lots={lots} />
        <Failed problem={problem} />
      </div>
      <Btn kind="quiet" on={!busy} onClick={() => press(dismiss)}>
        Don’t suggest it
      </Btn>
      <Btn on={!busy} onClick={() => press(make)}>
        Make it
      </Btn>
    </section>
  )
}
