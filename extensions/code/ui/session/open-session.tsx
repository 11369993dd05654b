import { Btn, Empty, go, Head, Loaded, Logo, Tip } from '#packages/ui'
import type { SessionRead } from '../../engine/types.ts'
import { SayMore } from '../composer/say-more.tsx'
import { projectPlace } from '../places.ts'
import { SessionThread } from './session-thread.tsx'
import { Standing } from './standing.tsx'
import { useSession } from './use-session.ts'

/** One session: what the helper said and did, and where it is told more. */
export function OpenSession({ project, id }: { project: string; id: string }) {
  const reading = useSession(project, id)
  const { post } = reading
  return (
    <Loaded reading={reading} doing="Opening the session">
      {(view) =>
        view ? (
          <>
            <Head title={view.title}>
              <HeadFacts view={view} />
            </Head>
            <SessionThread view={view}>
              <Standing view={view} post={post} />
            </SessionThread>
            <SayMore view={view} post={post} />
          </>
        ) : (
          <Empty title="This session isn’t there any more.">
            <Btn onClick={() => go(projectPlace(project))}>See the project</Btn>
          </Empty>
        )
      }
    </Loaded>
  )
}

function HeadFacts({ view }: { view: SessionRead }) {
  const { project, projectName, helper, helperName, context, window: size } = view
  return (
    <>
      {context !== undefined && size !== undefined && size > 0 && (
        <Tip
          text={`${helperName} remembers ${context.toLocaleString('en')} of ${size.toLocaleString('en')} tokens`}
        >
          <span className="code-full">
            <meter value={context} max={size} aria-label="How full its memory is" />
            {Math.round((100 * context) / size)} %
          </span>
        </Tip>
      )}
      <span className="code-who">
        <Logo id={helper} size={14} />
        <span>{helperName}</span>
      </span>
      <a className="code-in" href={projectPlace(project)}>
        {projectName}
      </a>
    </>
  )
}
