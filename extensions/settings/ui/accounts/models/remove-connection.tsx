import { Fragment } from 'react'
import { inWords, lowerFirst } from '#packages/contracts'
import { Btn, Dialog, Loaded, Press, say, useRead } from '#packages/ui'
import type { RemovingPreview } from '../../../engine/types.ts'
import { pressSettings } from '../press-settings.ts'

/** Tells what would change without a connection, and takes it away. */
export function RemoveConnection(props: { id: string; onClose(): void; onRemoved(): void }) {
  const { id, onClose, onRemoved } = props
  const path = `providers/${encodeURIComponent(id)}`
  const reading = useRead<RemovingPreview>(`/settings/${path}/removing`)
  const { name = '', kind } = reading.view ?? {}
  const comesBack = kind === 'mac' || kind === 'plan'
  async function remove() {
    const answer = await pressSettings(`${path}/remove`)
    if ('line' in answer) say({ line: answer.line })
    onRemoved()
  }
  return (
    <Dialog
      title={comesBack ? `Turn ${name} off?` : `Remove ${name}?`}
      onClose={onClose}
      foot={
        <>
          <Btn kind="quiet" onClick={onClose}>
            Keep it
          </Btn>
          <Press label={comesBack ? 'Turn it off' : 'Remove it'} kind="go" onPress={remove} />
        </>
      }
    >
      <Loaded reading={reading} doing="Looking at what would change">
        {(preview) => <Changes preview={preview} comesBack={comesBack} />}
      </Loaded>
    </Dialog>
  )
}

function Changes({ preview, comesBack }: { preview: RemovingPreview; comesBack: boolean }) {
  const { only, moves } = preview
  return (
    <>
      {!comesBack && <p>Its key is forgotten. To use it again, you connect it anew.</p>}
      {only.length > 0 && <p>Nothing else runs {inWords(only)}.</p>}
      {moves.length > 0 && (
        <dl className="k-facts">
          {moves.map(({ label, from, to, why }) => (
            <Fragment key={label}>
              <dt>{label}</dt>
              <dd>
                {from}, then{' '}
                {to ? `${to.name} on ${to.provider} (${to.price})` : lowerFirst(why ?? 'nobody')}
              </dd>
            </Fragment>
          ))}
        </dl>
      )}
      {only.length === 0 && moves.length === 0 && <p>Nothing else changes.</p>}
    </>
  )
}
