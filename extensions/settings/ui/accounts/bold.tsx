/** Words of the engine’s, with what stands between `**` in bold. */
export function Bold({ children }: { children: string }) {
  return children.split('**').map((part, at) =>
    // biome-ignore lint/suspicious/noArrayIndexKey: a part is where it stands
    at % 2 === 1 ? <b key={at}>{part}</b> : part,
  )
}
