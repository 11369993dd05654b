import { Diff } from './diff.tsx'
import { type FileTexts, filesDiffs } from './texts-diff.ts'

/** What changed between two states of some files; `changed` as for `filesDiffs`. */
export function FilesDiff(props: {
  before: FileTexts
  after: FileTexts
  changed?: readonly string[]
}) {
  const { before, after, changed } = props
  return filesDiffs(before, after, changed).map((diff) => <Diff key={diff.path} diff={diff} />)
}
