/**
 * Whether a helper started with these arguments works in its folder, and is spoken to in lines of
 * JSON. All other starts ask for something short, as for its version or who is signed in.
 */
export function isTurn(args: string[]): boolean {
  if (args.includes('--help')) return false
  return args[0] === 'app-server' || args.includes('--permission-prompt-tool')
}
