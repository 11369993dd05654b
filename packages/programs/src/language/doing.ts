import { type GraphNode, HELPERS, type NodeKind } from '#packages/workflow'

/** What a step of each kind does, as far as its kind alone tells. */
const DOES: Partial<Record<NodeKind, string>> = {
  call: 'A call',
  code: 'Claude Code working in a project',
  llm: 'Asking a model',
  noul: 'Judging',
  choice: 'Judging',
  score: 'Judging',
  extract: 'Reading fields out of it',
  summarize: 'Summarizing it',
  match: 'Matching it',
  compute: 'Working it out',
  keep: 'Keeping it in the space',
  notify: 'Putting it in your Notifications',
  foryou: 'Putting it in your For You',
  run: 'Running a script',
  label: 'Putting it under a label',
  into: 'Putting it in its group',
  field: 'Noting a field',
  hide: 'Hiding it',
  needsYou: 'Saying whether it needs you',
  suggest: 'Suggesting a step',
  react: 'Reacting to it',
  reply: 'Replying in its thread',
}

/** What a step of a running run does, in words; `says` gives a function’s one line. */
export function doing(node: GraphNode, says: (name: string) => string | undefined): string {
  switch (node.kind) {
    case 'call':
      return withoutStop(says(node.function) ?? bareDoing(node.kind))
    case 'code':
      return `${HELPERS[node.helper]} working in ${node.project}`
    case 'noul':
    case 'choice':
    case 'score':
      return `Judging: ${withoutStop(node.instructions)}`
    case 'extract':
      return `Reading ${Object.keys(node.fields).join(', ')} out of it`
    case 'summarize':
      return `Summarizing it as ${node.as}`
    case 'match':
      return `Matching ${Object.keys(node.fields).join(', ')} in it`
    default:
      return bareDoing(node.kind)
  }
}

/** The same for a step that the program lacks by now. */
export function bareDoing(kind: NodeKind): string {
  return DOES[kind] ?? kind
}

function withoutStop(text: string): string {
  return text.trim().replace(/\.$/, '')
}
