import { type ReactNode, Suspense, use } from 'react'
import { TessaryError, upperFirst } from '#packages/contracts'
import type { InboxView } from '#packages/engine'
import type { ServiceViewModule } from '#packages/parts/src/message/index.ts'
import { loadPart, Press, request, say } from '#packages/ui'
import type { OriginView } from '../../engine/types.ts'

interface Pressed {
  said: string
  state: string
  view?: OriginView
}

/** A message as its own connector draws it. Without such a drawing, `children` and the presses. */
export function ServiceView(props: {
  origin: OriginView
  view: InboxView
  show(view: OriginView): void
  children: ReactNode
}) {
  const { origin, view, show, children } = props

  async function press(name: string, picked?: Record<string, unknown>) {
    const path = `/inbox/organize/items/${encodeURIComponent(origin.id)}/press`
    const answer = await request<Pressed>('POST', path, { press: name, with: picked })
    if (answer.view) show(answer.view)
    if (answer.state === 'failed') throw new TessaryError(answer.said)
    say({ line: answer.said })
  }
  return (
    <Suspense fallback={children}>
      <Drawn connector={origin.connector} view={view} press={press}>
        {children}
      </Drawn>
    </Suspense>
  )
}

function Drawn(props: {
  connector: string
  view: InboxView
  press(name: string, picked?: Record<string, unknown>): Promise<unknown>
  children: ReactNode
}) {
  const { connector, view, press, children } = props
  const loading = loadPart<ServiceViewModule>(connector)
  if (loading) {
    const { default: View } = use(loading)
    return <View view={view} press={press} />
  }
  return (
    <>
      {children}
      <div className="p-presses">
        {Object.keys(view.presses ?? {}).map((name) => (
          <Press key={name} label={upperFirst(name)} kind="sm" onPress={() => press(name)} />
        ))}
      </div>
    </>
  )
}
