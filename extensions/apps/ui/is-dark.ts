/** Whether this window is dark where its theme leaves it open. Pictures of a screen are to be as dark. */
export function isDark(): boolean {
  return matchMedia('(prefers-color-scheme: dark)').matches
}
