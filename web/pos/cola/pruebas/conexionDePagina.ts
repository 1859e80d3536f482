import { Pagina } from '@/pos/cola/pruebas/Pagina.ts'

// The connectivity store for many tills in one process: each sees its own line.

export const leerConexion = () => ({
  enLinea: Pagina.actual.linea.creeEnLinea,
  ultimaVezEnLinea: null,
})

export function marcarSinConexion(): void {
  Pagina.actual.linea.creeEnLinea = false
}

export function marcarEnLinea(): void {
  Pagina.actual.linea.creeEnLinea = true
}

export async function probarConexion(): Promise<boolean> {
  const { linea } = Pagina.actual
  linea.creeEnLinea = !linea.cortada
  return linea.creeEnLinea
}

export function suscribirConexion(): () => void {
  return () => {}
}

export function notarRespuesta(): void {}
