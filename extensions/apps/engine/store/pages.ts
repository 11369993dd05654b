import { HELPER_IDS, present } from '#packages/contracts'
import { platformWords } from '#packages/os'
import type { WorksItem } from '../types/store.ts'

interface PageWords {
  /** What it is for, and how it behaves toward the person. */
  about: string
  works: WorksItem[]
}

/** What the pages of our own extensions say; one without an entry says its one line. */
export const PAGES: Partial<Record<string, PageWords>> = {
  chat: {
    about:
      'The place to ask, in plain words. Chat answers, or has your extensions and connected accounts do it. Before anything is sent or deleted for you, it asks.',
    works: [
      openrouter('The models it thinks with'),
      thing('connected', 'Whatever you connected, it can use'),
    ],
  },
  inbox: {
    about:
      'The messages that need you, and what your extensions ask of you, sifted from all the rest. Replies can be prepared for you; they go out only when you send them.',
    works: [
      connector('slack', 'one'),
      connector('google', 'one', 'Gmail'),
      connector('whatsapp', 'one'),
      connector('telegram', 'one'),
      connector('github', 'one', 'Issues and reviews'),
      thing('zizizeru', 'Picks what needs you'),
    ],
  },
  studio: {
    about:
      'Have models make pictures, videos, sounds and texts, and see the price before anything is sent. All of it lies in one Library with your own photos, videos and sounds, which are cut and changed on this computer.',
    works: [
      openrouter('Pictures, video and sound'),
      connector('elevenlabs', 'optional', 'Voices and narration'),
    ],
  },
  design: {
    about:
      'Say what a page is for, and a helper draws it as real HTML that you can try. Point at any part to have it changed. Once it is right, Code makes the site of it.',
    works: [
      ...helpers('optional', 'Draws your pages'),
      connector('figma', 'optional', 'Frames to start from'),
    ],
  },
  code: {
    about:
      'Say what should change in one of your projects, and a helper changes its code. You look at what it did, then keep it, undo it or open a pull request.',
    works: [
      ...helpers('one', 'Changes your code'),
      connector('github', 'optional', 'Pull requests'),
    ],
  },
  lab: {
    about:
      'Ask something of your data. The Lab finds the answer with Python, in a sandbox, and draws charts that you can keep side by side. It only reads: your data stays as it is.',
    works: [
      thing('files', `CSV, Excel, JSON and Parquet on this ${platformWords().computer}`),
      connector('google', 'optional', 'Google Sheets'),
      connector('postgres', 'optional', 'Your database'),
    ],
  },
  downloads: {
    about: 'Paste a link, and its video or sound is kept in your work. It costs nothing.',
    works: [
      connector('youtube', 'optional', 'Your private videos'),
      connector('instagram', 'optional', 'Private posts'),
      connector('tiktok', 'optional', 'Private posts'),
    ],
  },
  models: {
    about:
      'The models that you chose, which every extension can offer you, each with its price for a message, a picture or a second.',
    works: [openrouter('The models, and their prices')],
  },
  logs: {
    about:
      'Every run of every extension: what it did and what it cost. Your spending is summed by day, by extension and by model.',
    works: [thing('every-app', 'Every run lands here')],
  },
  settings: {
    about:
      'Where you decide which accounts are connected, what runs on its own, how much may be spent and what is on the rail.',
    works: [],
  },
  apps: {
    about:
      'Every extension, those that came with The Tessary and your own. Type what you need to find one, and pin what you use to the rail. When none does it, say what it should do, and it is made for you.',
    works: [],
  },
  spaces: {
    about:
      'A space gathers what belongs to one part of your life. Nothing is moved or copied: each thing stays where it is.',
    works: [],
  },
}

function connector(id: string, need: 'one' | 'optional', use?: string): WorksItem {
  return present({ id, kind: 'connector', need, use })
}

function helpers(need: 'one' | 'optional', use: string): WorksItem[] {
  return HELPER_IDS.map((id) => ({ id, kind: 'helper', need, use }))
}

function openrouter(use: string): WorksItem {
  return { id: 'openrouter', kind: 'openrouter', need: 'needs', use }
}

function thing(id: string, use: string): WorksItem {
  return { id, kind: 'thing', need: 'needs', use }
}
