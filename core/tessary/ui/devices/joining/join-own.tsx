import { Failed, routeOf, useRead } from '#packages/ui'
import type { HandleCheck } from '../../../engine/joining/handle-check.ts'
import { useTessary } from '../../views.ts'
import { ByFile } from '../recovery/by-file.tsx'
import { ByLink } from './by-link.tsx'
import { ByPhone } from './by-phone.tsx'
import { JoiningNow } from './joining-now.tsx'

/** How this home joins a handle that the person has on other devices. */
export function JoinOwn({ handle }: { handle: string }) {
  const joining = useTessary().view?.joining
  const check = useRead<HandleCheck>(`/tessary/handle/${routeOf(handle)}`)
  const isUnderWay = joining?.state === 'waiting' || joining?.state === 'pasted'
  return (
    <section className="tessary-dev-join" aria-label="Sign this computer in">
      <h2 className="tessary-title">@{handle} is taken. Is it yours?</h2>
      <p className="tessary-quiet">
        Then sign this computer in from another of your devices. If not, take another handle.
      </p>
      <Failed problem={check.problem} />
      {joining?.state === 'refused' && joining.why && (
        <p className="tessary-doubt" role="status">
          This computer wasn’t signed in: {joining.why}
        </p>
      )}
      {joining && isUnderWay ? (
        <JoiningNow joining={joining} />
      ) : (
        <>
          {check.view?.lite && <ByPhone handle={handle} />}
          {check.view && !check.view.lite && <ByLink handle={handle} />}
          <ByFile />
        </>
      )}
    </section>
  )
}
