/** A text without the parts of its links that may hold a key: what stands before "@", and behind "?" or "#". */
export function withoutKeys(text: string): string {
  return text.replace(/(^|:\/\/)[^\s/]*@/g, '$1').replace(/[?#]\S*/g, '')
}
