/**
 * A coding helper for tests: it plays one scripted turn for each turn that its driver is
 * asked to run, and keeps what it was handed. Words said while it works are heard between
 * two steps of the script.
 */
import type {
  HelperAsk,
  HelperAttachments,
  HelperDriver,
  HelperEnd,
  HelperEvent,
  HelperId,
  HelperOptions,
  HelperReply,
  HelperSession,
} from './types.ts'

/** An event to tell, an ask to put and wait for, or something to do or wait for meanwhile. */
export type FakeStep =
  Exclude<HelperEvent, HelperAsk> | Omit<HelperAsk, 'answer'> | ((turn: FakeHanded) => unknown)

export interface FakeTurn {
  steps?: FakeStep[]
  /** What differs from a good end with the last text told. */
  end?: Partial<HelperEnd>
}

/** What one turn was handed. */
export interface FakeHanded extends HelperAttachments {
  /** As they stood when the turn began. */
  options: HelperOptions
  /** The helper’s session that it carries on. */
  resumed?: string
  words: string
  /** What was said to it while it worked. */
  said: ({ text: string } & HelperAttachments)[]
  replies: HelperReply[]
  /** Aborted once the turn is stopped. */
  signal: AbortSignal
}

interface FakeState {
  options: HelperOptions
  id?: string
  end: Promise<HelperEnd>
  working?: { handed: FakeHanded; unheard: string[]; stop: AbortController }
}

export function fakeHelper(turns: FakeTurn[], helper: HelperId = 'claude-code') {
  const name = helper === 'codex' ? 'Codex' : 'Claude Code'
  const queue = [...turns]
  const handed: FakeHanded[] = []
  const sessions = new Map<HelperSession, FakeState>()

  function open(options: HelperOptions, id?: string) {
    const end = { ok: true, text: '', session: id, stopped: false }
    const state: FakeState = { options, id, end: Promise.resolve(end) }
    const session: HelperSession = {
      helper,
      folder: options.folder,
      model: options.model,
      get id() {
        return state.id
      },
      get running() {
        return state.working !== undefined
      },
    }
    sessions.set(session, state)
    return { session, state }
  }

  function begin(state: FakeState, words: string, more: HelperAttachments = {}) {
    const turn = queue.shift()
    if (!turn) throw new Error(`the fake helper has no turn for “${words}”`)
    const stop = new AbortController()
    const record: FakeHanded = {
      options: state.options,
      resumed: state.id,
      words,
      files: more.files,
      images: more.images,
      said: [],
      replies: [],
      signal: AbortSignal.any([
        stop.signal,
        ...(state.options.signal ? [state.options.signal] : []),
      ]),
    }
    handed.push(record)
    // Only a turn that carries a session on tells that it heard its opening words.
    state.working = { handed: record, unheard: state.id ? [words] : [], stop }
    state.end = play(state, turn, state.working)
  }

  async function play(
    state: FakeState,
    turn: FakeTurn,
    { handed, unheard }: NonNullable<FakeState['working']>,
  ) {
    const { signal } = handed
    const tell = state.options.onEvent
    const stopped = new Promise((resolve) => signal.addEventListener('abort', resolve))
    const hear = () => {
      if (turn.end?.unheard) return
      for (const text of unheard.splice(0)) tell({ kind: 'heard', text })
    }
    let text = ''
    try {
      // A driver answers its session before the first event comes.
      await Promise.resolve()
      state.id ??= `${helper}-session-${sessions.size}`
      for (const step of turn.steps ?? []) {
        if (signal.aborted) break
        hear()
        if (typeof step === 'function') {
          await Promise.race([step(handed), stopped])
        } else if (step.kind === 'ask') {
          const reply = new Promise<HelperReply>((answer) => tell({ ...step, answer }))
          await Promise.race([reply.then((said) => handed.replies.push(said)), stopped])
        } else {
          if (step.kind === 'text') text = step.text
          tell(step)
        }
      }
      if (!signal.aborted) hear()
    } finally {
      state.working = undefined
    }
    const end = {
      ok: !signal.aborted,
      text,
      session: state.id,
      stopped: signal.aborted,
      ...turn.end,
    }
    if (end.ok || end.stopped) tell({ kind: 'done', text: end.text, session: end.session })
    else tell({ kind: 'failed', text: end.text, detail: end.detail, session: end.session })
    return end
  }

  function fakeState(session: HelperSession) {
    const state = sessions.get(session)
    if (!state) throw new Error('No such session.')
    return state
  }

  const driver: HelperDriver = {
    ID: helper,
    NAME: name,
    MODELS: [
      { id: 'fake', name: 'Fake', cli: 'fake', usual: true, efforts: ['low', 'high'], line: '' },
    ],
    where: () => `/fake/${helper}`,
    ownBin: () => `/fake/own/${helper}`,
    detect: async (bin = `/fake/${helper}`) => ({ state: 'ready', bin }),
    login: () => ({ answer() {}, stop() {}, done: Promise.resolve({ ok: true, said: '' }) }),
    takes: async () => ({
      known: false,
      effort: true,
      efforts: [],
      models: [],
      all: false,
      modes: ['plan', 'edit', 'full'],
      dirs: true,
      images: true,
    }),
    start({ brief, files, images, ...options }) {
      const { session, state } = open(options)
      begin(state, brief, { files, images })
      return session
    },
    resumeLater: ({ id, ...options }) => open(options, id).session,
    say(session, text, { files, images, ...settings } = {}) {
      const state = fakeState(session)
      const { working } = state
      if (working?.handed.signal.aborted) {
        const why = `${name} is stopping, so it can’t read your words now. Say them again once it has stopped.`
        return { kept: false, why }
      }
      state.options = { ...state.options, ...settings }
      if (working) {
        working.handed.said.push({ text, files, images })
        working.unheard.push(text)
      } else {
        begin(state, text, { files, images })
      }
      return { kept: true }
    },
    stop(session) {
      const working = sessions.get(session)?.working
      if (!working) return { stopped: false, why: `${name} isn’t working on anything now.` }
      working.stop.abort()
      return { stopped: true }
    },
    idle: (session) => fakeState(session).end,
    useTap() {},
  }

  return { driver, handed }
}
