import { isAbsolute, join } from 'node:path'
import { isRecord } from '#packages/contracts'
import type { FilePick } from '#packages/engine'
import type { FileFilter, Platform, PlatformWindow } from '../platform/types.ts'

/** What a page or an engine gave: each field is looked at before the platform gets it. */
type Given<Options> = { [Field in keyof Options]?: unknown }

const PICTURES = [{ name: 'Pictures', extensions: ['png', 'jpg', 'jpeg', 'webp', 'gif'] }]

/** Has the person pick files. */
export function pickFiles(
  platform: Pick<Platform, 'system' | 'pickPaths'>,
  { title, button, files, pictures, one, at, kinds }: Given<FilePick>,
  over?: PlatformWindow,
): Promise<string[]> {
  const filters = pictures ? PICTURES : filtersIn(kinds)
  // Only a Mac’s picker takes both; elsewhere it would take folders alone:
  // https://www.electronjs.org/docs/latest/api/dialog
  const withFolders = platform.system === 'darwin' && !files && filters.length === 0
  return platform.pickPaths(
    {
      title: textOr(title, 'Pick files and folders'),
      buttonLabel: textOr(button, 'Add'),
      ...placeOf(at),
      ...(filters.length > 0 && { filters }),
      properties: [
        'openFile',
        ...(withFolders ? (['openDirectory'] as const) : []),
        ...(one ? [] : (['multiSelections'] as const)),
      ],
    },
    over,
  )
}

export async function pickFolder(
  platform: Pick<Platform, 'pickPaths'>,
  { title, button, at }: Given<FilePick>,
  over?: PlatformWindow,
): Promise<string | null> {
  const [folder = null] = await platform.pickPaths(
    {
      title: textOr(title, 'Pick a folder'),
      buttonLabel: textOr(button, 'Choose'),
      ...placeOf(at),
      properties: ['openDirectory', 'createDirectory'],
    },
    over,
  )
  return folder
}

/** Where the person wants to keep a file. */
export async function pickSavePath(
  platform: Pick<Platform, 'paths' | 'pickSavePath'>,
  { title, button, name, kinds }: Given<FilePick & { name: string }>,
  over?: PlatformWindow,
): Promise<string | null> {
  const filters = filtersIn(kinds)
  const path = await platform.pickSavePath(
    {
      title: textOr(title, 'Save'),
      buttonLabel: textOr(button, 'Save'),
      defaultPath: join(platform.paths.desktop, textOr(name, 'Untitled').replace(/[/\\:]/g, '-')),
      ...(filters.length > 0 && { filters }),
      properties: ['createDirectory', 'showOverwriteConfirmation'],
    },
    over,
  )
  return path ?? null
}

function textOr(text: unknown, usual: string) {
  return typeof text === 'string' && text ? text : usual
}

function placeOf(at: unknown) {
  return typeof at === 'string' && isAbsolute(at) ? { defaultPath: at } : {}
}

/** The whole ones. */
function filtersIn(kinds: unknown): FileFilter[] {
  return Array.isArray(kinds) ? kinds.filter(isFilter) : []
}

function isFilter(kind: unknown): kind is FileFilter {
  if (!isRecord(kind) || typeof kind.name !== 'string') return false
  return Array.isArray(kind.extensions) && kind.extensions.every((one) => typeof one === 'string')
}
