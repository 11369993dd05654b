/** How far something has come: from 0 to 1, or unknown. */
export function Progress({ part, label }: { part?: number; label: string }) {
  return <progress className="k-progress" value={part} max={1} aria-label={label} />
}
