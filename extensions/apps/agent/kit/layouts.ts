import { listOf } from './markdown.ts'

/** How the workspaces of the Tessary are laid out, for a new one to pick from. */
export const LAYOUTS = [
  'Pick one of these patterns, or depart from them where the person’s words ask for something else. Every window has a Shelf on the left (its name at the head), a Stage in the middle (its home at its start, where `route` is empty, or the thing that is open) and a Side on the right. The Side decides when it shows: it folds when it returns nothing, as Pantry’s does at its home.',
  `| workspace | home | Shelf | the thing open |
|---|---|---|---|
| Chat | its head, the composer in the middle of the Stage, recent chats as cards under it | your chats | its thread, the composer at the foot, the Inspector in the Side |
| Lab | the same home: this computer in four cards, the experiments under the composer | experiments, models and tools | an experiment’s thread on the Stage, its Inspector in the Side |
| Code | the same home, the projects as cards | projects and their sessions | the Side shows the files a session changed |
| Design | the same home, the designs as cards | the designs and the open one’s screens | the design on a canvas; the Side its Inspector and the agent’s thread, shut until something is picked |
| Inbox | a list (For You) | its views and automations | the message in its own look, Chat lent to the Side to ask about it |
| Studio | the Library’s grid | its places and collections | the Side the picked thing’s details |`,
  'The patterns, by their pieces:',
  listOf([
    'A home with its agent, as Chat, Lab, Code and Design: `Home` of `@tessary/parts/chat` as its screen where `route` is empty.',
    'A list and the thing, as Inbox and Studio: `ShelfList` on the Shelf with its add row, the thing on the Stage, its facts in the Side, or its own agent’s `AgentPane` with a session for each thing.',
    'Both, as Pantry.',
    'One screen: the default alone, without Shelf or Side, for something with one thing to show.',
  ]),
  'There is one empty state in a window, on its Stage; the Shelf and the Side say nothing more. Its home is never a form: things are added in the Shelf’s add row, or by words to its agent.',
].join('\n\n')
