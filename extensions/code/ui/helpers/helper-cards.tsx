import { Card, Label, Logo, Pill, Press, read } from '#packages/ui'
import type { ShownHelper } from '../../engine/types.ts'
import { useHomePart } from '../views.ts'
import { HelperSetup } from './helper-setup.tsx'

/** The coding helpers: who is ready, and how to get or sign in the others. */
export function HelperCards({ helpers }: { helpers: readonly ShownHelper[] }) {
  const showPart = useHomePart()

  /** One may have been got or signed in to elsewhere. */
  async function look() {
    const latest = await read<ShownHelper[]>('/code/helpers?fresh=1')
    showPart(() => ({ helpers: latest }))
  }
  const isReady = helpers.some(({ state }) => state === 'ready')
  const nearest = helpers.find(({ state }) => state === 'signed_out') ?? helpers[0]
  return (
    <>
      <Label aside={<Press kind="quiet sm" label="Look again" onPress={look} />}>Helpers</Label>
      <div className="code-helpers">
        {helpers.map((helper) => (
          <Card
            key={helper.id}
            title={helper.name}
            aside={
              <span className="code-who">
                {helper.state === 'ready' && <Pill tone="ok">ready</Pill>}
                <Logo id={helper.id} />
              </span>
            }
          >
            <HelperSetup helper={helper} isMain={!isReady && helper === nearest} />
          </Card>
        ))}
      </div>
    </>
  )
}
