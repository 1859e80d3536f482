/**
 * A version higher than that of every installer before: registers ignore one that is not. Told by the time of the build in
 * UTC, year, month with day, hour with minute, because Windows takes no part above 65535.
 */
export function versionDelInstalador(ahora: Date): string {
  const diaDelAno = (ahora.getUTCMonth() + 1) * 100 + ahora.getUTCDate()
  const horaDelDia = ahora.getUTCHours() * 100 + ahora.getUTCMinutes()
  return [ahora.getUTCFullYear(), diaDelAno, horaDelDia].join('.')
}
