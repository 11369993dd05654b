import { Btn } from '../../kit/btn.tsx'
import { Dialog } from '../../kit/dialog.tsx'
import { useEarlyPresses } from '../asks/use-early-presses.ts'

/**
 * A link of an extension’s to a page outside. It may hold what the screen knows, so the person sees
 * the whole address before it is asked for.
 */
export function OutsideLink(props: { from: string; address: string; onClose(): void }) {
  const { from, address, onClose } = props
  // The link may lie just where the press to open it comes, for a double press to do both.
  const stopEarly = useEarlyPresses()
  return (
    <Dialog
      title="Open this page?"
      onClose={onClose}
      foot={
        <>
          <Btn kind="quiet" onClick={onClose}>
            Don’t
          </Btn>
          <a
            className="k-btn go"
            href={address}
            target="_blank"
            rel="noreferrer"
            onClickCapture={stopEarly}
            onClick={() => onClose()}
          >
            Open it
          </a>
        </>
      }
    >
      <p>{from} leads to a page outside The Tessary:</p>
      <p style={{ overflowWrap: 'anywhere' }}>{address}</p>
    </Dialog>
  )
}
