import type { MadeInvite } from '../../engine/friends/invites/made.ts'
import { pressesOf, useTessary } from '../views.ts'
import { CopyLink } from './copy-link.tsx'
import { QrSquare } from './qr-square.tsx'

/** An invite to be handed on: its link, and the same as a square to scan. */
export function ShownInvite({ made }: { made: MadeInvite }) {
  const press = pressesOf(useTessary())
  const { id, link, square } = made
  return (
    <div className="tessary-made">
      <QrSquare square={square} label="The invite as a QR code" />
      <div>
        <CopyLink link={link} label="Invite link" onGiven={() => press(['invites', id, 'given'])} />
        <p className="tessary-quiet">
          It works for anybody who has it, until you cancel it. Give it only to those you mean.
        </p>
      </div>
    </div>
  )
}
