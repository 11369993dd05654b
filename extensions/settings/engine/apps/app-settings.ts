import { isRecord } from '#packages/contracts'
import { changed, settings } from '../bound.ts'
import { workFolder } from '../general/folders.ts'
import { press } from '../press.ts'
import type { AppSettings } from '../types.ts'

/** Minutes between two looks of the Inbox. */
const EVERY = [5, 15, 60] as const
const PACES = ['quiet', 'balanced', 'fast'] as const

export async function appSettings(): Promise<AppSettings> {
  const { every } = storedSettings().inbox
  return {
    inbox: { every: EVERY.find((minutes) => minutes === every) ?? 5 },
    studio: { pace: pace() },
    downloads: { into: await workFolder() },
  }
}

/** Passes over what can’t be used. */
export async function setAppSettings(body: Record<string, unknown>): Promise<void> {
  const { inbox, studio } = body
  const every = isRecord(inbox) && EVERY.find((minutes) => minutes === inbox.every)
  if (every) settings().kept.set('settings.apps', { ...storedSettings(), inbox: { every } })

  const picked = isRecord(studio) && PACES.find((one) => one === studio.pace)
  if (picked && picked !== pace() && settings().e.registry.get('studio.background')) {
    await press('studio.background', { action: picked })
  }
  changed('apps')
}

function storedSettings(): Record<string, unknown> & { inbox: Record<string, unknown> } {
  const stored = settings().kept.get<unknown>('settings.apps', {})
  const apps = isRecord(stored) ? stored : {}
  return { ...apps, inbox: isRecord(apps.inbox) ? apps.inbox : { every: 5 } }
}

/** Studio keeps it. */
function pace(): AppSettings['studio']['pace'] {
  const processing = settings().kept.get<unknown>('studio.processing', {})
  return PACES.find((one) => isRecord(processing) && one === processing.mode) ?? 'quiet'
}
