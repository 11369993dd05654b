import type { Logo } from '#packages/contracts'
import { markOf } from '#packages/models'

type Letters = Parameters<typeof markOf>[1]

const MARKS: readonly [id: string, name: string, Letters, colour: string, second?: string][] = [
  ['gmail', 'Gmail', 'GM', '#c5372c'],
  ['notion', 'Notion', 'N', '#2f2f2f'],
  ['linear', 'Linear', 'L', '#5159c4'],
  ['discord', 'Discord', 'D', '#4a5bd8'],
  ['dropbox', 'Dropbox', 'DB', '#0a58d6'],
  ['atlassian', 'Atlassian', 'AT', '#0b4fbf'],
  ['asana', 'Asana', 'AS', '#d9535f'],
  ['gitlab', 'GitLab', 'GL', '#d4501e'],
  ['vercel', 'Vercel', 'V', '#111111'],
  ['airtable', 'Airtable', 'AI', '#a87a00'],
  ['postgres', 'PostgreSQL', 'PG', '#31648c'],
  ['stripe', 'Stripe', 'S', '#5a50d6'],
  ['shopify', 'Shopify', 'SH', '#4f7d2b'],
  ['hubspot', 'HubSpot', 'HS', '#d4552f'],
  ['youtube', 'YouTube', 'YT', '#c81e1e'],
  ['instagram', 'Instagram', 'IG', '#b5337f', '#d9730d'],
  ['tiktok', 'TikTok', 'TT', '#16181d'],
  ['x', 'X', 'X', '#0f1113'],
  ['linkedin', 'LinkedIn', 'LI', '#0a5cb0'],
  ['canva', 'Canva', 'CV', '#0a9aa8', '#6a3fd6'],
  ['mailchimp', 'Mailchimp', 'MC', '#8a6d00'],
  ['calendly', 'Calendly', 'CL', '#0a63d8'],
  ['soundcloud', 'SoundCloud', 'SC', '#d9560b'],
  ['vimeo', 'Vimeo', 'VI', '#0f7fa8'],
  ['bucket', 'Upload bucket', 'UB', '#2f6f8f'],
  ['aws', 'AWS', 'AW', '#a85f00'],
]

/**
 * The marks of the services that have no connector folder of their own. Apple, ElevenLabs and
 * Microsoft wear those they have as makers of models.
 */
export const SERVICE_LOGOS: Record<string, Logo> = Object.fromEntries(
  MARKS.map(([id, name, ...look]) => [
    id,
    { name, kind: 'service', src: 'Drawn for The Tessary', svg: markOf(id, ...look) },
  ]),
)
