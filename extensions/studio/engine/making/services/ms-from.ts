/** A time in milliseconds that the environment may set; 0 and what is no number don’t count. */
export function msFrom(variable: string, usual: number): number {
  return Number(process.env[variable]) || usual
}
