/**
 * Tests the whole text for hexadecimal groups of 8-4-4-4-12 in either case, without looking at
 * version or variant digits.
 */
export function esUuid(texto: string): boolean {
  return /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(texto)
}
