import { blocked, type TessaryError } from '#packages/contracts'
import { providerName } from '#packages/models'
import { studio } from '../../state/studio.ts'
import { runwareKey } from '../models/keys.ts'
import { onRunware, upstreamId } from '../models/registry.ts'
import type { ModelEntry } from '../types/model.ts'

/** Why a model that Studio knows can’t be asked now. */
export function unreachable(entry: ModelEntry): TessaryError {
  const { name, via } = entry
  const { library, providers } = studio().e.models
  if (via === 'runware' && !runwareKey()) {
    return blocked(
      `${name} runs on Runware, and Runware isn’t connected.`,
      'Connect Runware in Settings › Accounts, then add it from Runware in Models.',
    )
  }
  if (via === 'runware') {
    return blocked(
      `${name} isn’t in your library.`,
      'Add it from Runware in Models, then ask again.',
    )
  }
  if (via === 'elevenlabs') {
    return blocked(
      `${name} runs on ElevenLabs, and ElevenLabs isn’t connected.`,
      'Add its key in Settings › Accounts, then ask again.',
    )
  }

  const row = library.get(upstreamId(entry))
  if (!row) return blocked(`${name} isn’t in your library.`, 'Add it in Models, then ask again.')
  if (!row.gone) {
    return blocked(
      `${name} doesn’t run on OpenRouter in your library.`,
      'Connect OpenRouter in Settings › Accounts, then ask again.',
    )
  }
  // Others may run it for the rest of the Tessary.
  const ways = onRunware(entry) ? ['openrouter', 'runware'] : ['openrouter']
  const names = row.could
    ?.filter((id) => ways.includes(id))
    .map((id) => providerName(providers, id))
    .join(' or ')
  return blocked(
    `Nothing runs ${name} now.`,
    names
      ? `Connect ${names} in Settings › Accounts, then ask again.`
      : 'Add it in Models, then ask again.',
  )
}
