/** Dollars to the cent, halves upward. */
export function cents(usd: number) {
  return Math.round(usd * 100) / 100
}

export function sum(numbers: number[]) {
  return numbers.reduce((all, number) => all + number, 0)
}
