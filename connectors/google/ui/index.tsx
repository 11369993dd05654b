import './google.css'
import type { ServiceViewProps } from '#packages/parts/src/message/index.ts'
import { Invitation, type InvitationShown } from './invitation.tsx'
import { Mails, type MailsShown } from './mails.tsx'

/** A thread of mails, or an invitation. */
export default function GoogleView({ view, press }: ServiceViewProps) {
  if (view.kind === 'invitation') {
    return <Invitation view={view as InvitationShown} press={press} />
  }
  return <Mails view={view as MailsShown} press={press} />
}
