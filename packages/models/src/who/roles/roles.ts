import { MESSAGE } from '../../facts/prices.ts'
import type { DeclaredAgent, RoleRow } from '../types.ts'

const HELPERS = ['claude-code', 'codex']
/** Codex’s model for work that its usual one is too slow or too dear for. */
const TERRA = { codex: 'gpt-6.1-terra' }
const PAGE = { in: 3500, out: 7000, per: 'page' }
const QUESTION = { in: 20_000, out: 2000, per: 'question' }
const SAID = { ...MESSAGE, per: 'message' }

/** Every piece of model work that the apps hand out. */
export const ROLES: readonly RoleRow[] = [
  {
    app: 'design',
    role: 'pages',
    label: 'Design: drawing pages',
    does: 'Drawing',
    section: 'text',
    helpers: HELPERS,
    builtin: 'writer',
    job: PAGE,
    local: true,
    usual: TERRA,
  },
  {
    app: 'code',
    role: 'changes',
    label: 'Code: changing your code',
    does: 'Changing the code',
    section: 'text',
    helpers: HELPERS,
    builtin: false,
  },
  {
    app: 'lab',
    role: 'experiments',
    label: 'Lab: experiments',
    does: 'Finding out',
    section: 'text',
    helpers: HELPERS,
    builtin: 'writer',
    job: QUESTION,
    local: true,
    tools: true,
    prefers: 'builtin',
    usual: TERRA,
  },
  {
    app: 'apps',
    role: 'extensions',
    label: 'Extensions: making one by talking',
    does: 'Making an extension',
    section: 'text',
    helpers: HELPERS,
    builtin: 'writer',
    local: true,
    tools: true,
    usual: TERRA,
  },
  {
    app: 'settings',
    role: 'theme',
    label: 'Make it yours: a theme by asking',
    does: 'Making a theme',
    section: 'text',
    helpers: HELPERS,
    builtin: 'writer',
    job: SAID,
    local: true,
    prefers: 'builtin',
  },
  agent('chat', 'agent', 'Chat', 'Answering'),
  studio('image', 'Studio: pictures', 'Making pictures'),
  studio('video', 'Studio: video', 'Making a video'),
  studio('sound', 'Studio: sound and music', 'Making sound'),
  {
    app: 'threed',
    role: 'models',
    label: '3D: making models',
    does: 'Making a model',
    section: '3d',
    builtin: 'threed',
  },
  agent('spaces', 'agent', 'Spaces: the automation agent', 'Planning'),
  agent('inbox', 'maker', 'Inbox: the automation maker', 'Writing automations'),
  agent('lab', 'maker', 'Lab: the automation maker', 'Writing automations'),
  agent('*', 'agent', 'Loops that plan the work: Design’s, Inbox’s follow-ups', 'Planning'),
  writer('writer', 'Writing: drafts and space cards', 'Writing'),
  writer('automations', 'Automations: a model step (llm)', 'Answering a step'),
  {
    app: '*',
    role: 'quick',
    label: 'Quick work: summaries and web search',
    does: 'Summing up',
    section: 'text',
    builtin: 'quick',
    job: SAID,
    house: true,
  },
  {
    app: '*',
    role: 'judge',
    label: 'Jev: sorting Inbox, the brief, yes-or-no checks',
    does: 'Deciding',
    section: 'decision',
    builtin: 'judge',
    house: true,
  },
]

function agent(app: string, role: string, label: string, does: string): RoleRow {
  const needs = { job: SAID, local: true, tools: true }
  return { app, role, label, does, section: 'text', builtin: 'agent', ...needs }
}

function writer(role: string, label: string, does: string): RoleRow {
  const needs = { job: SAID, local: true }
  return { app: '*', role, label, does, section: 'text', builtin: 'writer', ...needs }
}

function studio(section: 'image' | 'video' | 'sound', label: string, does: string): RoleRow {
  return { app: 'studio', role: section, label, does, section, builtin: 'studio' }
}

/** The app’s own row, else the one that all apps share. */
export function roleIn(rows: readonly RoleRow[], app: string, role: string) {
  const row = (owner: string) => rows.find((one) => one.app === owner && one.role === role)
  return row(app) ?? row('*')
}

/** What refusals call the work: "Design" of "Design: drawing pages". */
export function whatOf({ label }: Pick<RoleRow, 'label'>) {
  return label.split(':')[0] ?? label
}

/** The rows as the declared agents have them. `base` stays as it is. */
export function rolesWith(agents: readonly DeclaredAgent[], base: readonly RoleRow[] = ROLES) {
  const rows = structuredClone([...base])
  for (const { name, owner, role, runners } of agents) {
    const row = roleIn(rows, owner, role)
    if (!row) continue
    row.agents = [...new Set([...(row.agents ?? []), name])]
    if (row.app === '*' || !row.helpers?.length) continue
    if (runners.includes('helper')) row.prefers = runners[0] === 'helper' ? 'helper' : 'builtin'
    else if (row.builtin !== false) row.helpers = []
  }
  return rows
}
