import { Btn, Press, request } from '#packages/ui'
import type { ShownHelper } from '../../engine/types.ts'
import { useHomePart } from '../views.ts'
import { SetupLines } from './setup-lines.tsx'

/** How a helper stands, and what gets, updates or signs it in. */
export function HelperSetup(props: {
  helper: ShownHelper
  /** Nothing can be done before it. */
  isMain?: boolean
}) {
  const { helper, isMain = false } = props
  const main = isMain ? 'go sm' : 'sm'
  const { id, name, maker, line, state, how, version, by, busy, setup, page, account } = helper
  const showPart = useHomePart()

  async function post(what: string, body?: object) {
    const helpers = await request<ShownHelper[]>('POST', `/code/helpers/${id}/${what}`, body)
    showPart(() => ({ helpers }))
  }
  const facts = [
    maker,
    version && `version ${version}`,
    by && (by === 'app' ? 'The Tessary’s own copy' : 'your own copy'),
  ].filter(Boolean)
  return (
    <div className="code-helper">
      <p>{state === 'ready' ? (how ? `Signed in: ${how}` : line) : line}</p>
      <small>{facts.join(' · ')}</small>
      {setup && <SetupLines name={name} setup={setup} post={post} />}
      {!busy && (
        <div className="code-presses">
          {state === 'not_installed' && (
            <>
              <Press kind={main} label={`Get ${name}`} onPress={() => post('install')} />
              <Btn kind="quiet sm" onClick={() => window.open(page, '_blank', 'noreferrer')}>
                How to get it yourself
              </Btn>
            </>
          )}
          {state === 'signed_out' && (
            <Press
              kind={main}
              label="Sign in"
              note={account && `with your ${account} account`}
              onPress={() => post('sign-in')}
            />
          )}
          {by === 'app' && <Press kind="sm" label="Update" onPress={() => post('update')} />}
          {setup && <Press kind="quiet sm" label="Done" onPress={() => post('done')} />}
        </div>
      )}
    </div>
  )
}
