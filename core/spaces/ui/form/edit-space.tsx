import { Head, Loaded, request, routeOf, when } from '#packages/ui'
import { SpaceGone } from '../space/space-gone.tsx'
import { pathOf, useSpace } from '../views.ts'
import { type SpaceFields, SpaceForm } from './space-form.tsx'

export function EditSpace({ id, go }: { id: string; go(route: string): void }) {
  const reading = useSpace(id)
  const close = () => go(routeOf(id))

  async function save(fields: SpaceFields) {
    reading.show(await request('PUT', pathOf(id), fields))
    close()
  }
  return (
    <Loaded reading={reading} doing="Reading the space">
      {(view) =>
        'gone' in view ? (
          <SpaceGone go={go} />
        ) : (
          <>
            <Head title={view.space.name}>Made {when(view.space.made)}</Head>
            <SpaceForm first={view.space} label="Save" onSave={save} onCancel={close} />
          </>
        )
      }
    </Loaded>
  )
}
