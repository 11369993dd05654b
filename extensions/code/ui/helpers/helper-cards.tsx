import { Card, Label, Logo, Pill } from '#packages/ui'
import type { ShownHelper } from '../../engine/types.ts'
import { HelperSetup } from './helper-setup.tsx'

/** The coding helpers: who is ready, and how to get or sign in the others. */
export function HelperCards({ helpers }: { helpers: readonly ShownHelper[] }) {
  const isReady = helpers.some(({ state }) => state === 'ready')
  const nearest = helpers.find(({ state }) => state === 'signed_out') ?? helpers[0]
  return (
    <>
      <Label>Helpers</Label>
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
