const MB = 1_000_000

/** Whether a file has more than so many megabytes. */
export function isOver(bytes: number, maxMB: number): boolean {
  return bytes > maxMB * MB
}

/** "2.3 MB", "12 KB". */
export function sizeText(bytes: number): string {
  if (bytes >= MB) return `${(bytes / MB).toFixed(1)} MB`
  return `${Math.max(1, Math.round(bytes / 1000))} KB`
}
