import { Diff } from './diff.tsx'
import { type FileTexts, filesDiffs } from './texts-diff.ts'

/** What changed between two states of some files. */
export function FilesDiff({ before, after }: { before: FileTexts; after: FileTexts }) {
  return filesDiffs(before, after).map((diff) => <Diff key={diff.path} diff={diff} />)
}
