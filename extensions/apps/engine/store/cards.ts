import { platformWords } from '#packages/os'

/** The store’s first cards in its order, each with the ids of what the extension works with. */
export const CARDS: Partial<Record<string, string[]>> = {
  inbox: ['slack', 'gmail', 'whatsapp', 'telegram', 'github', 'zizizeru'],
  downloads: ['youtube', 'instagram', 'tiktok', 'more'],
  studio: ['openrouter', 'elevenlabs'],
  design: ['claude-code', 'codex', 'figma'],
  code: ['github', 'claude-code', 'codex'],
  lab: ['files', 'google', 'databases'],
  chat: ['connected'],
  models: ['openrouter'],
  logs: ['every-app'],
  apps: [],
  settings: [],
  spaces: [],
}

/** The captions of an extension’s pictures; the pictures are the window’s. */
export const PEEKS: Partial<Record<string, string[]>> = {
  inbox: ['The home', 'A message open', 'Why here', 'The first look', 'A stream', 'Sources'],
  downloads: ['The home', 'A follow open', 'A link pasted', 'A tweet'],
  studio: ['The Library', 'A request’s thread', 'The price card', 'The Inspector', 'Montages'],
  design: ['The home', 'A design open', 'The agent’s turn', 'Comments', 'Build this'],
  code: ['The projects', 'A helper’s session', 'The composer’s picks', 'A new session'],
  lab: ['The experiments', 'The agent in cards', 'The chart and the model', 'Runs in the kernel'],
  chat: ['Home', 'A thread at work', 'A thread answered', 'The model pill'],
  models: ['The library', 'A section', 'A model’s page', 'Add a model', 'Who does the work'],
  logs: ['Every run today', 'One narrowed', 'A run open', 'Spending'],
  apps: ['The store', 'The search', 'An extension’s page'],
  settings: ['The panes', 'A pane', 'The search'],
  spaces: ['Every space', 'A space open', 'An automation’s thread', 'A run’s steps'],
  tessary: [
    'Joining',
    `Today on the ${platformWords().computer}`,
    'Add your phone',
    'The phone’s Today',
  ],
  threed: ['The models', 'A model open', 'A make from a picture', 'A failed make'],
  convert: ['The drop', 'A file and its ways', 'A conversion at work', 'A 3D file', 'An archive'],
}
