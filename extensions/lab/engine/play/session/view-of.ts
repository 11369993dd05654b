import { present } from '#packages/contracts'
import type { PlaySession, PlayView } from '../../types/play.ts'
import { folderWords } from '../settings/folder-words.ts'
import { asksOf } from './asks.ts'
import { currentFolder } from './current-folder.ts'

/** What a window has of a card already; `raw` asks for the bytes from a count on. */
export interface ViewOptions {
  rev?: number
  epoch?: number
  raw?: number
}

/** A session as windows and agents read it. An epoch of another time has all blocks come. */
export function viewOf(session: PlaySession, options: ViewOptions = {}): PlayView {
  const { tool, key, experiment, state, program, settings, install, size, exit, term } = session
  const { lang, ask } = settings
  return present({
    tool,
    key,
    experiment: experiment ?? null,
    state,
    program,
    where: install?.where ?? `${program} · in ${folderWords(currentFolder(session))}`,
    ...promptsOf(session),
    lang,
    ask,
    ...(term ? viewOfTerminal(session, term, options) : viewOfLines(session, options)),
    size: [...size],
    sent: term ? [] : [...session.sent],
    exit: exit ?? null,
    asks: asksOf(session),
    to: install?.to,
    go: install?.go?.(),
    title: term?.title || undefined,
  }) as PlayView
}

type Changing = Pick<PlayView, 'rev' | 'epoch' | 'blocks' | 'screen' | 'raw'>

function promptsOf({ term, blocks, settings }: PlaySession): Pick<PlayView, 'prompt' | 'next'> {
  if (term) return { prompt: '', next: '' }
  const prompt = blocks.mainMark || settings.prompt
  const next = blocks.waiting === 'more' ? blocks.moreMark || settings.prompt : prompt
  return { prompt, next }
}

/** The Terminal has one block, its screen. */
function viewOfTerminal(
  session: PlaySession,
  term: NonNullable<PlaySession['term']>,
  { raw }: ViewOptions,
): Changing {
  const { state, began, program, exit, endedAt = began } = session
  const lines = term.lines()
  const hasEnded = state === 'ended'
  const code = hasEnded ? (exit?.code ?? null) : null
  const ms = hasEnded ? Math.max(endedAt - began, 0) : null
  return {
    rev: term.rev,
    epoch: term.gen,
    blocks: [
      {
        n: 1,
        input: '',
        out: lines,
        started: began,
        ms,
        going: !hasEnded,
        failed: Boolean(code),
        code,
        rev: term.rev,
      },
    ],
    screen: present({
      on: 'term' as const,
      lines,
      program: term.title || program,
      ended: ms === null ? undefined : { code, ms },
    }),
    ...(raw === undefined ? {} : { raw: term.rawSince(raw) }),
  }
}

function viewOfLines(session: PlaySession, { rev = 0, epoch = -1, raw }: ViewOptions): Changing {
  const { blocks } = session
  const screen = screenOf(session)
  return {
    rev: blocks.rev,
    epoch: blocks.epoch,
    blocks: blocks.since(rev, epoch),
    screen,
    ...(raw === undefined ? {} : { raw: (screen?.on === 'alt' && blocks.rawSince(raw)) || null }),
  }
}

/** The screen that a program has, or had as it ended. */
function screenOf({ blocks, program, exit }: PlaySession): PlayView['screen'] {
  const going = blocks.goingNow()
  const nameOf = (input = '') => input.split('\n')[0]?.trim() || program
  if (going?.screen) {
    return { on: going.screen, lines: blocks.screenLines(), program: nameOf(going.input) }
  }
  const last = blocks.endedOnScreen
  if (!last) return null
  const block = blocks.list.find(({ n }) => n === last.n)
  return {
    on: 'alt',
    lines: last.lines,
    program: nameOf(block?.input),
    ended: { code: exit?.code ?? block?.code ?? null, ms: block?.ms ?? 0 },
  }
}
