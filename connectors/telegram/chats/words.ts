import type { Message } from '../client/types.ts'

/** The first that a message holds tells what it is: a GIF also carries a document. */
const CARRIED = {
  photo: 'a photo',
  voice: 'a voice message',
  video_note: 'a video message',
  video: 'a video',
  animation: 'a GIF',
  audio: 'an audio file',
  document: 'a file',
  sticker: 'a sticker',
  location: 'a location',
  contact: 'a contact',
}

/** What a message says, or what it is when it says nothing. */
export function wordsOf(message: Message): string {
  const { text, caption, poll } = message
  if (text || caption) return text || caption || ''
  const carried = Object.entries(CARRIED).find(([field]) => message[field] !== undefined)
  if (carried) return `Sent ${carried[1]}.`
  if (!poll) return 'Sent a message.'
  return poll.question ? `Sent a poll: ${poll.question}` : 'Sent a poll.'
}
