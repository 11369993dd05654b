/** The bytes of a base64 text, which may have the head of a data address. */
export function bytesOf(text: string): Buffer {
  return Buffer.from(text.replace(/^data:[^,]*,/, ''), 'base64')
}
