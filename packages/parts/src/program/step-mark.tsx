import { Logo, MARKS, Mark } from '#packages/ui'

const { SPARKLES, BELL, ARCHIVE, PIN, FILE, PLAY, AGAIN, SEARCH } = MARKS

/** By what a step is; those that a model does share one. */
const KIND_MARKS: Record<string, string> = {
  when: PLAY,
  llm: SPARKLES,
  noul: SPARKLES,
  choice: SPARKLES,
  score: SPARKLES,
  extract: SPARKLES,
  summarize: SPARKLES,
  run: FILE,
  each: AGAIN,
  notify: BELL,
  keep: ARCHIVE,
  remember: PIN,
  match: SEARCH,
}

/** What an automation does to the message that it runs on. */
const INBOX = ['foryou', 'label', 'into', 'field', 'hide', 'needsYou', 'suggest', 'react', 'reply']

/** The logo of who does a step, else a mark for what it is. */
export function StepMark({ logo, kind }: { logo?: string; kind: string }) {
  const owner = logo ?? (INBOX.includes(kind) ? 'inbox' : undefined)
  if (owner) return <Logo id={owner} size={14} />
  return <Mark mark={KIND_MARKS[kind] ?? ''} size={14} />
}
