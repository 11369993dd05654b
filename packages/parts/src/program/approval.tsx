import { useState } from 'react'
import { Card, Label, Press } from '#packages/ui'
import { FilesDiff, type FileTexts } from '../diff/index.ts'
import type { ShownGate } from './types.ts'

/**
 * What waits for the person’s approval, and the press that gives it. It approves what stands here
 * and nothing else: when the files were changed meanwhile the engine refuses, the view is read anew
 * and the changes are shown.
 */
export function ProgramApproval(props: {
  automation: ShownGate
  /** As they are now. */
  files: FileTexts
  /** As they were approved; null when they never were. */
  approvedFiles: FileTexts | null
  /** Sends `shown` as the body, and shows the answer. */
  approve(shown: { hash?: string }): Promise<unknown>
  /** Reads the view anew. */
  again(): void
}) {
  const { automation, files, approvedFiles, approve, again } = props
  const { gate, state, hash } = automation
  const [refused, setRefused] = useState<FileTexts>()
  if (gate === 'approved') return

  async function press() {
    setRefused(undefined)
    try {
      await approve(hash === undefined ? {} : { hash })
    } catch (error) {
      setRefused(files)
      again()
      throw error
    }
  }
  return (
    <Card title={state} aside={<Press kind="go" label="Approve" onPress={press} />}>
      {refused && refused !== files && (
        <>
          <Label>Changed since you opened it</Label>
          <FilesDiff before={refused} after={files} />
        </>
      )}
      {approvedFiles && <FilesDiff before={approvedFiles} after={files} />}
    </Card>
  )
}
