/** Whether it is a whole number within the bounds. */
export function isCount(
  value: unknown,
  least = 0,
  most = Number.MAX_SAFE_INTEGER,
): value is number {
  return Number.isSafeInteger(value) && Number(value) >= least && Number(value) <= most
}
