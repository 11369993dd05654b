import type { CompileContext, RuleContainers } from '../context.ts'
import { reportAt } from '../report.ts'
import { writtenIn } from '../written.ts'

/** Reports labels and groups of an Inbox rule that the person doesn’t have. */
export function checkContainers(context: CompileContext, { labels, groups }: RuleContainers): void {
  for (const node of context.nodes) {
    if (node.kind === 'label') {
      const name = nameIn(writtenIn(node.name))
      if (name !== undefined && !labels.some((label) => sameName(label, name))) {
        reportAt(context, node.at, `There is no label called “${name}”. ${youHave(labels)}`)
      }
    }
    if (node.kind !== 'into') continue

    const name = nameIn(writtenIn(node.group))
    if (name === undefined) continue
    const group = groups.find((each) => sameName(each.name, name))
    if (!group) {
      const have = youHave(groups.map((each) => each.name))
      reportAt(context, node.at, `There is no group called “${name}”. ${have}`)
      continue
    }
    const inner = node.label ? nameIn(writtenIn(node.label)) : undefined
    if (inner === undefined || group.inner.some((label) => sameName(label, inner))) continue
    const have =
      group.inner.length > 0
        ? `Its inner labels: ${group.inner.join(', ')}.`
        : 'It has none: the person adds them to the group.'
    reportAt(context, node.at, `“${group.name}” has no inner label called “${inner}”. ${have}`)
  }
}

/** A name known only to the run isn’t checked. */
function nameIn(written: { value: unknown } | undefined): string | undefined {
  return written && String(written.value ?? '')
}

function sameName(a: string, b: string): boolean {
  return a.trim().toLowerCase() === b.trim().toLowerCase()
}

function youHave(names: readonly string[]): string {
  return names.length > 0
    ? `You have: ${names.join(', ')}.`
    : 'There are none yet: propose one by name and the person makes it.'
}
