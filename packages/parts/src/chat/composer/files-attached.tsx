import { MARKS, Mark, MarkBtn, Pulse } from '#packages/ui'
import type { DraftFile } from './draft.ts'

/** The files that will go with the words. */
export function FilesAttached(props: {
  files: readonly DraftFile[]
  /** More are being read. */
  attaching: boolean
  onRemove(file: DraftFile): void
}) {
  const { files, attaching, onRemove } = props
  if (files.length === 0 && !attaching) return
  return (
    <ul className="c-write-files" aria-label="Attached">
      {files.map((file) => (
        <li key={file.path}>
          {file.picture ? <img src={file.picture} alt="" /> : <Mark mark={MARKS.FILE} />}
          <span title={file.path}>{file.name}</span>
          <MarkBtn
            mark={MARKS.CLOSE}
            label={`Remove ${file.name}`}
            onClick={() => onRemove(file)}
          />
        </li>
      ))}
      {attaching && (
        <li className="late">
          <Pulse>Attaching</Pulse>
        </li>
      )}
    </ul>
  )
}
