/** How many lines came and went: "+3 −1". */
export function DiffCounts({ added, removed }: { added: number; removed: number }) {
  if (added + removed === 0) return
  return (
    <small className="p-diff-counts">
      {added > 0 && <span className="added">+{added}</span>}
      {removed > 0 && <span className="removed">−{removed}</span>}
    </small>
  )
}
