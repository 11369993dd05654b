import { TessaryError } from '#packages/contracts'
import { Composer, HomeLayout } from '#packages/parts/src/chat/index.ts'
import { call, go, Head, Loaded } from '#packages/ui'
import { SpaceGone } from '../space/space-gone.tsx'
import { useSpace } from '../views.ts'
import { type Picked, usePicks } from './use-picks.ts'

/** The person says what should be done by itself. An agent writes it, and its thread opens. */
export function NewAutomation(props: { id: string; go(route: string): void }) {
  const { id } = props
  const reading = useSpace(id)
  const { models, byOf } = usePicks('/spaces/picks')

  async function begin(want: string, picked: Picked, attach: string[]) {
    const here = location.hash
    const { open, error } = await call('spaces.automation', {
      space: id,
      action: 'set-up',
      want,
      attach,
      by: byOf(picked),
    })
    if (error) throw new TessaryError(error.line, error)
    // Whoever went on meanwhile stays where they are.
    if (open && location.hash === here) go(open)
  }
  return (
    <Loaded reading={reading} doing="Reading the space">
      {(page) =>
        'gone' in page ? (
          <SpaceGone go={props.go} />
        ) : (
          <>
            <Head title={page.space.name} />
            <HomeLayout
              title="What should be done here by itself?"
              line="You see it before it runs, and nothing runs until you approve it."
              composer={
                <Composer
                  label={`Automate ${page.space.name}`}
                  placeholder="When a bill comes, note what it is for and when it is due"
                  keep={`spaces ${id}`}
                  models={models}
                  files
                  onSend={begin}
                />
              }
            />
          </>
        )
      }
    </Loaded>
  )
}
