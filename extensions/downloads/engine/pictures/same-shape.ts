/** How far apart two shapes may be, either way. */
const NEAR = Math.log(1.2)

/** Whether two pictures, each by its width by height, are cut alike. */
export function sameShape(one: number, other: number): boolean {
  return Math.abs(Math.log(one / other)) <= NEAR
}
