import { Diff } from './diff.tsx'
import { type FileTexts, textsDiff } from './texts-diff.ts'

/** What changed between two states of some files. */
export function FilesDiff({ before, after }: { before: FileTexts; after: FileTexts }) {
  const paths = [...new Set([...Object.keys(after), ...Object.keys(before)])]
  const diffs = paths.flatMap((path) => textsDiff(path, before[path], after[path]) ?? [])
  return diffs.map((diff) => <Diff key={diff.path} diff={diff} />)
}
