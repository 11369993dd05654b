import { Composer } from '#packages/parts/src/chat/index.ts'
import { call, go } from '#packages/ui'
import type { SpaceView } from '../../engine/types.ts'

/** Where the person says what should run by itself: an agent writes it, and its thread opens. */
export function SetUp({ space: { id, name } }: { space: Pick<SpaceView, 'id' | 'name'> }) {
  async function begin(want: string, _: unknown, attach: string[]) {
    const input = { space: id, action: 'set-up', want, ...(attach.length > 0 && { attach }) }
    const { open } = await call('spaces.automation', input)
    if (open) go(open)
  }
  return (
    <div className="spaces-set-up">
      <Composer
        label={`Automate ${name}`}
        placeholder="What should be done here by itself?"
        keep={`spaces ${id}`}
        models={false}
        files
        onSend={begin}
      />
    </div>
  )
}
