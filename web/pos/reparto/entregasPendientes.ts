export function entregasPendientes(cuantas: number): string {
  return cuantas === 1 ? '1 entrega pendiente' : `${cuantas} entregas pendientes`
}
