/** Bytes and texts, joined, in base64. */
export function base64Of(pieces: BlobPart[]): Promise<string> {
  const reader = new FileReader()
  return new Promise((resolve, reject) => {
    reader.onload = () => resolve(String(reader.result).replace(/^[^,]*,/, ''))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(new Blob(pieces))
  })
}
