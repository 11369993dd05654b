import { Label, Pill, Press, Pulse, request, When } from '#packages/ui'
import type { MineView } from '../../engine/types/mine.ts'
import { ReachFacts } from '../reach-facts.tsx'
import { pathOf } from '../views.ts'
import { LatestPicture } from './latest-picture.tsx'
import { OwnFunctions } from './own-functions.tsx'
import { reasonsOf, stateOf } from './own-state.ts'
import { Path } from './path.tsx'
import { useRename } from './use-rename.ts'

/** How one of the person’s own stands and why, what it can do, and what it may reach. */
export function OwnFacts({ own }: { own: MineView }) {
  const { path, kind, line, since, version, reads, reach, pages, routes } = own
  const { reloading, reloadedAt } = own
  const { tone, words } = stateOf(own)
  return (
    <>
      <section className="apps-standing">
        <p>
          <Pill tone={tone}>{words}</Pill>
          {reloading && <Pulse>Reading it again</Pulse>}
        </p>
        {kind === 'made' && line && <p>{line}</p>}
        {reasonsOf(own).map((reason) => (
          <p key={reason} className="k-wrong">
            {reason}
          </p>
        ))}
        <RailReason own={own} />
      </section>
      {kind === 'made' && own.screen && <LatestPicture own={own} />}
      <OwnFunctions own={own} />
      {reads && (
        <section>
          <Label>What it may reach</Label>
          <ReachFacts
            facts={{ Internet: reach.internet ? 'Yes' : 'It asks for none' }}
            places={reach.places}
            does={{
              'Changes or deletes': reach.writes,
              'Sends for you': reach.posts,
              'May cost money': reach.spends,
            }}
          />
          <p className="apps-quiet">
            It is your own, so nothing walls it in: it could use the internet and all your files.
          </p>
        </section>
      )}
      <section>
        <Label>About it</Label>
        <dl className="k-facts">
          {pages.length > 0 && (
            <>
              <dt>Pages</dt>
              <dd>
                {pages.map(({ file, name }) => (
                  <div key={file} title={file}>
                    {name}
                  </div>
                ))}
              </dd>
            </>
          )}
          {routes.length > 0 && (
            <>
              <dt>Answers</dt>
              <dd>
                {routes.map((route) => (
                  <code key={route}>{route}</code>
                ))}
              </dd>
            </>
          )}
          {version && (
            <>
              <dt>Version</dt>
              <dd>{version}</dd>
            </>
          )}
          <dt>{kind === 'made' ? 'Begun' : 'Added'}</dt>
          <dd>
            <When at={since} />
          </dd>
          {reloadedAt !== undefined && (
            <>
              <dt>Last read</dt>
              <dd>
                <When at={reloadedAt} />
              </dd>
            </>
          )}
          <dt>Lies in</dt>
          <dd>
            <Path path={path} />
          </dd>
        </dl>
      </section>
    </>
  )
}

/** What keeps it off the rail, with the id that would do as a press. */
function RailReason({ own }: { own: MineView }) {
  const { id, on, pin, reads, broken } = own
  const rename = useRename(own)
  // As the engine starts, it hasn’t read any of them yet.
  if (pin.ok || (on && !reads && !broken)) return
  return (
    <div className="apps-reason">
      <p>{pin.why}</p>
      {pin.rename && (
        <Press
          label={`Name it “${pin.rename}”`}
          kind="sm"
          onPress={() =>
            rename(request<MineView>('POST', pathOf(id, 'rename'), { to: pin.rename }))
          }
        />
      )}
    </div>
  )
}
