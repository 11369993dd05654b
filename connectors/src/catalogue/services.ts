import type { SpaceOffer, Way } from '#packages/engine'
import type { ServiceDef } from '../types.ts'
import { NOT_YET, WAYS } from './ways.ts'

type Words = Pick<ServiceDef, 'id' | 'name' | 'line' | 'can' | 'also'> &
  Partial<Pick<ServiceDef, 'for' | 'reads'>>

/** The services that are known without a connector folder, as Settings lists them. */
const KNOWN: Words[] = [
  {
    id: 'microsoft',
    name: 'Microsoft',
    line: 'mail, calendar and files',
    can: 'Connect your Microsoft account: its mail, calendar and OneDrive files.',
    also: ['outlook', 'office', 'onedrive', 'hotmail'],
  },
  {
    id: 'notion',
    name: 'Notion',
    line: 'pages and databases',
    can: 'Connect your Notion workspace: the pages and databases that you share.',
    also: ['wiki', 'notes'],
  },
  {
    id: 'linear',
    name: 'Linear',
    line: 'issues and projects',
    can: 'Connect your Linear workspace: its issues and projects.',
    also: ['tickets', 'bugs'],
  },
  {
    id: 'discord',
    name: 'Discord',
    line: 'the channels of your server',
    can: 'Connect a bot of your own: the channels it can see.',
    also: ['chat', 'community'],
  },
  {
    id: 'dropbox',
    name: 'Dropbox',
    line: 'files and folders',
    can: 'Connect your Dropbox: its files and folders.',
    also: ['storage'],
  },
  {
    id: 'atlassian',
    name: 'Atlassian',
    line: 'Jira issues and Confluence pages',
    can: 'Connect your Atlassian site: its Jira projects and issues.',
    also: ['jira', 'confluence', 'tickets'],
  },
  {
    id: 'asana',
    name: 'Asana',
    line: 'tasks and projects',
    can: 'Connect your Asana workspaces: their tasks and projects.',
    also: ['to-dos'],
  },
  {
    id: 'gitlab',
    name: 'GitLab',
    line: 'repositories and merge requests',
    can: 'Connect your GitLab account: its repositories, issues and merge requests.',
    also: ['git', 'code'],
  },
  {
    id: 'vercel',
    name: 'Vercel',
    line: 'projects and deployments',
    can: 'Connect your Vercel account: its projects and deployments.',
    also: ['hosting', 'websites'],
  },
  {
    id: 'airtable',
    name: 'Airtable',
    line: 'bases and their records',
    can: 'Connect the Airtable bases that you pick.',
    also: ['tables', 'spreadsheets'],
  },
  {
    id: 'postgres',
    name: 'PostgreSQL',
    line: 'the tables of a database',
    can: 'Connect a database through a user that can only read.',
    also: ['postgres', 'sql', 'database'],
  },
  {
    id: 'stripe',
    name: 'Stripe',
    line: 'payments and customers',
    can: 'Connect your Stripe account through a key that can only read.',
    also: ['payments', 'invoices'],
  },
  {
    id: 'shopify',
    name: 'Shopify',
    line: 'orders, products and customers',
    can: 'Connect your Shopify store: its orders, products and customers.',
    also: ['shop', 'store'],
  },
  {
    id: 'hubspot',
    name: 'HubSpot',
    line: 'contacts and deals',
    can: 'Connect your HubSpot account: its contacts and deals.',
    also: ['crm', 'sales'],
  },
  {
    id: 'elevenlabs',
    name: 'ElevenLabs',
    line: 'voices and sound',
    can: 'Connect your own ElevenLabs plan.',
    for: ['studio'],
    also: ['speech', 'voice'],
    reads: 'Studio reads your voices, and sends the words that you have read aloud.',
  },
  {
    id: 'bucket',
    name: 'Upload bucket',
    line: 'where clips wait for video models',
    can: 'Connect a storage bucket of your own. Studio puts the clips and sounds there that a video model is to read.',
    for: ['studio'],
    also: ['s3', 'r2', 'aws', 'cloudflare', 'storage', 'clips'],
    reads:
      'Studio puts only what you send to a video model there, and deletes it with its project. Nothing else in the bucket is read or changed.',
  },
  {
    id: 'apple',
    name: 'Apple',
    line: 'calendar, reminders, notes and contacts',
    can: 'Your calendar, reminders, notes and contacts.',
    also: ['icloud'],
  },
  { id: 'youtube', name: 'YouTube', line: 'your channel', can: 'Your channel and its videos.' },
  { id: 'instagram', name: 'Instagram', line: 'posts', can: 'Your posts and their comments.' },
  { id: 'tiktok', name: 'TikTok', line: 'videos', can: 'Your videos.' },
  { id: 'x', name: 'X', line: 'posts and messages', can: 'Your posts.', also: ['twitter'] },
  { id: 'linkedin', name: 'LinkedIn', line: 'messages', can: 'Your messages.' },
  { id: 'canva', name: 'Canva', line: 'designs', can: 'Your designs.' },
  {
    id: 'mailchimp',
    name: 'Mailchimp',
    line: 'campaigns',
    can: 'Your campaigns.',
    also: ['newsletter'],
  },
  { id: 'calendly', name: 'Calendly', line: 'bookings', can: 'Your bookings.' },
  { id: 'soundcloud', name: 'SoundCloud', line: 'tracks', can: 'Your tracks.', also: ['music'] },
  { id: 'vimeo', name: 'Vimeo', line: 'videos', can: 'Your videos.' },
  {
    id: 'aws',
    name: 'AWS',
    line: 'what runs in your account',
    can: 'What runs in your account.',
    also: ['amazon', 'cloud'],
  },
]

/** What they will put in a space; shown, and not to be added yet. */
const OFFERS: Record<string, SpaceOffer[]> = {
  notion: [
    {
      item: 'page',
      label: 'Add a page',
      chip: 'Page',
      noun: ['Notion page', 'Notion pages'],
      many: 'pages',
      pick: 'search',
      card: 'The page’s text, with its headings',
      soon: true,
    },
    {
      item: 'database',
      label: 'Add a database',
      chip: 'Database',
      noun: ['Notion database', 'Notion databases'],
      many: 'databases',
      pick: 'search',
      card: 'Its rows with their properties',
      soon: true,
    },
  ],
  linear: [
    {
      item: 'project',
      label: 'Add a project',
      chip: 'Project',
      noun: ['Linear project', 'Linear projects'],
      many: 'projects',
      pick: 'list',
      card: 'Its issues, their states and who has each',
      soon: true,
    },
    {
      item: 'issue',
      label: 'Add an issue',
      chip: 'Issue',
      noun: ['Linear issue', 'Linear issues'],
      many: 'issues',
      pick: 'search',
      card: 'What it says, its comments and state',
      soon: true,
    },
  ],
}

/** In the order in which they are listed. */
export const SERVICES: ServiceDef[] = KNOWN.map((words) => {
  const [way] = WAYS[words.id] ?? []
  return {
    ...words,
    for: words.for ?? (OFFERS[words.id] ? ['spaces'] : []),
    reads: words.reads ?? readsOf(words.name, way),
    how: way?.line ?? NOT_YET[words.id] ?? '',
    effort: 2,
    spaces: OFFERS[words.id] ?? [],
  }
})

function readsOf(name: string, way: Way | undefined) {
  return way
    ? `So far ${name} is asked only whose account it is. Nothing else is read, and nothing is changed.`
    : 'Nothing is read yet.'
}
