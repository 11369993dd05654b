import { Card, Head } from '#packages/ui'
import { momentWords } from '../moment-words.ts'
import { Page } from '../page.tsx'
import { pressesOf, type TessaryView, useTessary } from '../views.ts'
import { CopyLink } from './copy-link.tsx'
import { Invites } from './invites.tsx'
import { MakeInvite } from './make-invite.tsx'
import { OpenLink } from './open-link.tsx'
import { SurePress } from './sure-press.tsx'

/** The ways to a new friend: an invite, a link that one got, and the link in one’s profile. */
export function AddPage(props: {
  view: TessaryView
  /** The place on the water that an invite is made from. */
  plot?: number
  go(route: string): void
}) {
  const { view, plot, go } = props
  return (
    <Page>
      <Head title="Add a friend" />
      <MakeInvite groups={view.groups} plot={plot} />
      <OpenLink go={go} />
      <Invites view={view} />
      <ProfileLink profile={view.profile} />
    </Page>
  )
}

function ProfileLink({ profile }: Pick<TessaryView, 'profile'>) {
  const press = pressesOf(useTessary())
  if (!profile) return
  const { link, made, given } = profile
  return (
    <Card title="The link in your profile" aside={<small>made {momentWords(made)}</small>}>
      <p className="tessary-quiet">
        For anybody, on a page or a card. Whoever has it can knock with a line, and you decide.
      </p>
      <CopyLink
        link={link}
        label="The link in your profile"
        quiet
        onGiven={() => press(['profile', 'given'])}
      />
      {given && (
        <div className="tessary-row">
          <SurePress
            label="Make a new link"
            title="Make a new link for your profile?"
            yes="Make it"
            onYes={() => press(['profile', 'new'])}
          >
            The old one knocks no more, wherever it stands.
          </SurePress>
        </div>
      )}
    </Card>
  )
}
