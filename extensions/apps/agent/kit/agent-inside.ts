import { listOf } from './markdown.ts'

/** How an extension gets an agent of its own. */
export const AGENT_INSIDE = [
  'An extension can have an agent of its own. It is the engine’s own loop, `turn`, the one that Chat, Lab, Design and the Inbox’s maker run, used as a library in the extension’s child. Never write another kind of agent, and never make an `agent/` part: that is refused for an extension.',
  listOf([
    'A turn starts from one of its functions: an action with the effect `runs`, named like any other, as `pantry.make_answer`. It asks `here({ model, effort, allow })`, then calls `turn` of what that gave with the agent, the session, the words and the state.',
    '`here` reads the functions in `allow` from this computer (its own, and any read or action that `call` reaches) and gives their `lines` for its directives. Every call that the agent makes goes through dispatch, so the ask rule asks as for anyone.',
    'The same `session` goes on where it was. Its thread lasts as long as the extension runs.',
    'The agent is a plain `AgentDef`: `name` and `owner` its id, `role` agent, `runners` built-in only, `session` chat, `writes` none, its `allow` list, its `empty` state and its `directives`. Give it `tools` of its own only where a function of its own won’t do.',
    'Its model is the person’s pick, a run id like `@provider/model`, never one that you choose. The pane’s model pill gives it, and the function takes it as `model`, with `effort` when one is given.',
    'It never spends on its own. Each answer goes through `models.make_text`, and the first in a turn asks the person with the estimate (“about $0.02 for this answer”). They say yes, no, or an amount that the turn keeps under; a no fails the turn with its line. The cost lands on the runs under its function’s, and on the hand-back.',
    'The turn gives back its `text`, its `cost` and its `handback` (its words, what it made, its cost). The function returns the hand-back as its data.',
  ]),
  'On its screen, two pieces of `@tessary/parts/chat` draw it:',
  listOf([
    '`AgentPane`, in its Side or on its Stage: the thread (the person’s words, its work as a fork, its answer, the Work card’s end), an Inspector, and the composer with the model pill and the ask to spend.',
    '`Home`, its start as Chat’s and Lab’s: its head, that composer in the middle, the thread and its cards under it.',
    'Both take `talk` (its route that hands on `talkOf` with the session from the query, declared in `engine/index.ts`), `send` (the function that starts a turn; it is called with `input`, the session, the words, the model and the effort) and `session` (the thread’s id: one for each thing, `item-<id>`, keeps each thing’s thread while it runs).',
  ]),
  'Pantry, below, is one whole example of it.',
].join('\n\n')
