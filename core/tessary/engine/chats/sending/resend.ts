import type { FeatureState } from '../../types/feature-state.ts'
import { owedTo } from '../kept/kept-chats.ts'
import { sendCopies } from './copies.ts'
import { resendReceipts } from './receipts.ts'

/** Sends a device again what chats owe it. */
export function resend(n: FeatureState, device: string) {
  if (!n.link?.isOpen()) return
  sendCopies(n, device, owedTo(n, device))
  resendReceipts(n, device)
}
