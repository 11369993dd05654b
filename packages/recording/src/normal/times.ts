/** Whether it reads as milliseconds since 1970, of a year from 2017 to 2049. */
export function isMs(number: number): boolean {
  return number >= 1.5e12 && number < 2.5e12
}

/** The same in seconds. */
export function isSeconds(number: number): boolean {
  return number >= 1.5e9 && number < 2.5e9
}
