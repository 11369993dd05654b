import type { FileDiff } from '#packages/diffs'
import type { InboxView } from '#packages/engine'
import type { Entry } from '../inbox/entries.ts'
import type { Who } from '../inbox/who.ts'

/** What `inbox/issue-view.ts`, `pull-view.ts` and `kept-view.ts` make of a conversation. */
export interface SubjectShown extends InboxView {
  kind: 'issue' | 'pull'
  repo: string
  number: number
  title: string
  author: Who
  labels: string[]
  assignees: Who[]
  body: string
  opened: number
  entries: Entry[]
  state: 'open' | 'closed' | 'merged' | 'draft'
  /** What can be picked for its presses. */
  choices?: { labels: { name: string; on: boolean }[]; people: (Who & { on: boolean })[] }
  closedAs?: string
  milestone?: { name: string; open?: number; closed?: number; due?: number }
  linked?: { number: number; title: string; state: string }[]
  /** The branch that a pull request goes into, and its own. */
  base?: string
  head?: string
  commits?: number
  reviewers?: (Who & { state: string })[]
  checks?: { name: string; state: string; took?: string; said?: string }[]
  files?: { path: string; status: string; added: number; removed: number; diff?: FileDiff }[]
  merges?: ('merge' | 'squash' | 'rebase')[]
}
