import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import {
  Btn,
  Dialog,
  Failed,
  Field,
  go,
  PathField,
  Pulse,
  read,
  request,
  usePress,
} from '#packages/ui'
import type { CodeImport } from '../../engine/types.ts'
import { projectPlace } from '../places.ts'

/** No event tells how far a repository has come. */
const LOOK_MS = 500

/** Brings a repository here, line by line. It goes on when the dialog is closed. */
export function FromGitHub({ parent, onClose }: { parent: string; onClose(): void }) {
  const [repo, setRepo] = useState('')
  const [place, setPlace] = useState(parent)
  const [begun, setBegun] = useState<CodeImport>()
  const { press, busy, problem } = usePress()
  const { data } = useQuery({
    queryKey: ['code import', begun?.id],
    queryFn: () => read<CodeImport | null>(`/code/projects/import/${begun?.id}`),
    enabled: begun !== undefined,
    refetchInterval: ({ state }) => (state.data?.state === 'working' ? LOOK_MS : false),
  })
  const coming = begun && (data ?? begun)
  const isWorking = coming?.state === 'working'

  const bring = async () =>
    setBegun(await request<CodeImport>('POST', '/code/projects/import', { repo, parent: place }))
  function open(project: string) {
    onClose()
    go(projectPlace(project))
  }
  function confirm() {
    if (coming?.project) open(coming.project)
    else if (repo.trim() && !isWorking) press(bring)
  }
  function name(text: string) {
    setRepo(text)
    // It is about another one now.
    if (!isWorking) setBegun(undefined)
  }

  return (
    <Dialog
      title="From GitHub"
      onClose={onClose}
      foot={
        <Btn kind="go" on={!busy && !isWorking && repo.trim() !== ''} onClick={confirm}>
          {coming?.project ? 'Open it' : 'Bring it here'}
        </Btn>
      }
    >
      <Field
        label="Repository"
        value={repo}
        onChange={name}
        onEnter={confirm}
        placeholder="owner/name, or its link"
      />
      <PathField
        placeholder="~/projects/shop"
        label="Where it goes"
        value={place}
        onChange={setPlace}
        onEnter={confirm}
      />
      {coming && (
        <div className="code-coming">
          {isWorking ? (
            <Pulse>
              {coming.repo} comes to {coming.into}, by {coming.by}
            </Pulse>
          ) : (
            coming.state === 'done' && (
              <p>
                {coming.repo} is here, in {coming.into}.
              </p>
            )
          )}
          {coming.state !== 'failed' && coming.lines.length > 0 && (
            <pre>{coming.lines.join('\n')}</pre>
          )}
        </div>
      )}
      <Failed problem={problem ?? coming?.error} />
    </Dialog>
  )
}
