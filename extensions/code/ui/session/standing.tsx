import { Btn, Card, Failed, Press, Pulse, when } from '#packages/ui'
import type { SessionRead } from '../../engine/types.ts'
import { HelperSetup } from '../helpers/helper-setup.tsx'
import { useHome } from '../views.ts'
import type { SessionReading } from './use-session.ts'

/** How a session stands: what it does, why it failed, what runs on, and where it went. */
export function Standing({ view, post }: { view: SessionRead; post: SessionReading['post'] }) {
  const { state, helperName, stopping, error, background = [], cloud, endedAt } = view
  const helper = useHome().view?.helpers.find(({ id }) => id === view.helper)
  return (
    <div className="code-standing">
      {state === 'working' && (
        <Pulse>{stopping ? `${helperName} is stopping` : `${helperName} is working`}</Pulse>
      )}
      {state === 'waiting' && <small>What you write now answers it too.</small>}
      <Failed problem={error && { line: reasonIn(error) }} />
      {background.length > 0 && (
        <p className="code-line">
          <Pulse>Still runs: {background.join(', ')}</Pulse>
          <Press kind="sm" label="End it" onPress={() => post('stop')} />
        </p>
      )}
      {cloud && (
        <p className="code-line">
          <span>
            {cloud.pull ? 'Comes here with your next words.' : 'It is in Claude’s cloud.'}
          </span>
          {cloud.url && (
            <Btn kind="sm" onClick={() => window.open(cloud.url, '_blank', 'noreferrer')}>
              See it there
            </Btn>
          )}
          {!cloud.pull && <Press kind="sm" label="Bring it here" onPress={() => post('pull')} />}
        </p>
      )}
      {endedAt !== undefined && (
        <small>
          {ENDS[state] ?? (cloud && !cloud.pull ? 'Sent' : 'Done')} · {when(endedAt)}
        </small>
      )}
      {helper && helper.state !== 'ready' && (
        <Card title={`${helperName} can’t go on yet`}>
          <HelperSetup helper={helper} isMain />
        </Card>
      )}
    </div>
  )
}

/** Claude Code begins with its own code for what happened: "error_during_execution: …". */
const CODE = /^[a-z]+(?:_[a-z]+)+(?:: |$)/

/** All of it: what the helper said tells what can be done, such as when its limit ends. */
function reasonIn({ line, detail = '' }: NonNullable<SessionRead['error']>): string {
  const reason = detail.replace(CODE, '')
  return reason ? `${line} It said: ${reason}` : line
}

const ENDS: Partial<Record<SessionRead['state'], string>> = { failed: 'Failed', stopped: 'Stopped' }
