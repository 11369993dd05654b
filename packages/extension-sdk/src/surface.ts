import type { SurfaceModule } from './types.ts'

/*
 * What an extension may import by name: the engine’s modules in its functions and its engine
 * part, the window’s in its screen.
 */

export const ENGINE: SurfaceModule[] = [
  {
    name: '@tessary/extension-sdk',
    names: ['call', 'defineEngine', 'defineFunction', 'defineOffers', 'defineStorage', 'z'],
    types: 'packages/extension-sdk/src/index.ts',
    says: 'its functions, engine, storage and offers, and call: any function of this computer through dispatch',
  },
  {
    name: '@tessary/agent',
    names: ['defineAgent', 'defineTool', 'handbackOf', 'handbackText', 'here', 'talkOf', 'turn'],
    types: 'packages/extension-sdk/shared/agent.d.ts',
    says: 'the agent loop every side agent of The Tessary runs (turn), its reach from inside the child (here), and the hand-back',
  },
]

export const SCREEN: (SurfaceModule & { global: string })[] = [
  {
    name: '@tessary/ui',
    names: [
      'Btn',
      'Empty',
      'Field',
      'Fork',
      'Glyph',
      'Label',
      'MARKS',
      'Mark',
      'Markdown',
      'Pill',
      'Pulse',
      'Row',
      'Search',
      'Seg',
      'ShelfList',
      'Tabs',
      'Toggle',
      'usd',
      'when',
    ],
    types: 'packages/extension-sdk/shared/ui.d.ts',
    global: 'ui',
    says: 'the kit’s pieces, its marks, its field, the Shelf’s row and its list with an add row, and how money and time read',
  },
  {
    name: '@tessary/parts/chat',
    names: ['AgentPane', 'Col', 'Composer', 'Home', 'Me', 'Reply'],
    types: 'packages/extension-sdk/shared/chat.d.ts',
    global: 'chat',
    says: 'a chat’s thread and its composer; the agent pane (thread, composer, fork, the Work card’s end and an Inspector, as one piece); and a home with its agent, as Chat’s and Lab’s are made',
  },
]
