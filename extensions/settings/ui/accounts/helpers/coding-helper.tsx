import { Press, Row, request } from '#packages/ui'
import type { CatalogueRow, HelperPress, HelperRow } from '../../../engine/types.ts'
import { AccountLogo } from '../account-logo.tsx'
import { pressSettings } from '../press-settings.ts'
import { HelperSignIn } from './helper-sign-in.tsx'
import { helperLine } from './helper-words.ts'

/** One coding helper: whether it is here, and whom it is signed in with. */
export function CodingHelper(props: {
  helper: HelperRow
  plan: CatalogueRow
  onChange(helpers: HelperRow[]): void
  onClick?(): void
}) {
  const { helper, plan, onChange, onClick } = props
  const { id, state, setup } = helper
  const ask = async (what: HelperPress) =>
    onChange(await request('POST', `/settings/helpers/${id}/${what}`))
  const press = {
    missing: <Press label={`Get ${plan.name}`} kind="sm" onPress={() => ask('get')} />,
    signed_out: <Press label="Sign in" kind="sm" onPress={() => ask('sign-in')} />,
    getting: <Press label="Stop" kind="quiet sm" onPress={() => ask('cancel')} />,
    waiting: <Press label="Stop" kind="quiet sm" onPress={() => ask('cancel')} />,
    installed: null,
    ready: plan.state === 'off' && (
      <Press label="Turn on" kind="sm" onPress={() => pressSettings(`providers/${id}/turn-on`)} />
    ),
  }[state]
  return (
    <>
      <Row
        title={plan.name}
        line={helperLine(helper, plan)}
        mark={<AccountLogo id={plan.logo} />}
        aside={press}
        onClick={onClick}
      />
      {state === 'waiting' && <HelperSignIn id={id} setup={setup} onChange={onChange} />}
      {setup?.failed && (
        <p className="settings-under k-wrong" role="alert">
          {setup.failed}
        </p>
      )}
    </>
  )
}
