import {
  ProgramApproval,
  ProgramCode,
  ProgramGraph,
  ProgramRevisions,
} from '#packages/parts/src/program/index.ts'
import { Label, Loaded, request } from '#packages/ui'
import { costWords, useBacklog } from './backlog.ts'
import type { AutomationProps } from './open-automation.tsx'
import { type AutomationView, pathOfAutomation } from './use-automation.ts'

/** What it does as a picture and as code, what it costs, and what waits for the person’s approval. */
export function Program({ view, reading }: AutomationProps) {
  const { automation, program, approvedProgram, graph, problems, revisions } = view
  const path = pathOfAutomation(automation.id)
  const files = { 'program.js': program }
  return (
    <div className="inbox-scroll">
      <div className="inbox-page narrow">
        <p>{automation.event}</p>
        {automation.about && automation.about !== automation.event && (
          <p className="inbox-quiet">{automation.about}</p>
        )}
        <ProgramApproval
          automation={automation}
          files={files}
          approvedFiles={approvedProgram === null ? null : { 'program.js': approvedProgram }}
          problems={problems?.split('\n')}
          approve={async (shown) =>
            reading.show(await request<AutomationView>('POST', `${path}/approve`, shown))
          }
          again={reading.again}
        />
        {graph && <ProgramGraph picture={graph} />}
        {program.trim() !== '' && <Cost key={automation.hash} path={path} />}
        <section>
          <Label>Code</Label>
          <ProgramCode files={files} problems={problems?.split('\n')} />
        </section>
        {revisions.length > 0 && (
          <section>
            <Label>Approved before</Label>
            <ProgramRevisions revisions={revisions} />
          </section>
        )}
      </div>
    </div>
  )
}

/** What one message costs. */
function Cost({ path }: { path: string }) {
  const reading = useBacklog(path)
  return (
    <Loaded reading={reading} doing="Counting what it costs">
      {(answer) => <p className="inbox-quiet">{costWords(answer)}</p>}
    </Loaded>
  )
}
