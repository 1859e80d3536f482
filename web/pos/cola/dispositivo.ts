import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { leerCopia } from '@/core/local/copias.ts'
import { idDispositivo } from '@/core/local/idDispositivo.ts'
import { sistemaDelEquipo } from '@/core/local/sistemaDelEquipo.ts'

// The branch gives each device a short code, with which it numbers what it sells without network.

interface CodigoGuardado {
  readonly codigo: string
}

const PREFIJO = 'dispositivo:'

let sucursalRegistrada: string | null = null
/** The answer about a branch that the device has left meanwhile must not take the code of the one it is in. */
let sucursalPedida: string | null = null

/** The device's name, by which people tell it from the others. */
export function nombreDispositivo(): string {
  if (!globalThis.navigator?.userAgent) return 'Caja'
  return `${window.tavrixCaja ? 'Caja' : 'Navegador'} ${sistemaDelEquipo() ?? 'Equipo'}`
}

/** Gives the branch's code for this device; null when the backend could not be asked. */
export async function registrarDispositivo(branchId: string): Promise<string | null> {
  sucursalPedida = branchId
  if (sucursalRegistrada === branchId) return codigoDispositivo(branchId)
  const { data } = await rpcSeguro('registrar_dispositivo_pos', {
    p_branch: branchId,
    p_device_id: idDispositivo(),
    p_nombre: nombreDispositivo(),
  })
  if (!data || sucursalPedida !== branchId) return null
  sucursalRegistrada = branchId
  const codigo = String(data)
  await guardarCodigo(branchId, codigo)
  return codigo
}

/** A device sells without network only in the branch where it last was on line. */
async function guardarCodigo(branchId: string, codigo: string): Promise<void> {
  const almacen = almacenLocal()
  const clave = PREFIJO + branchId
  const claves = await almacen.llaves(PREFIJO).catch(() => [])
  await Promise.allSettled([
    almacen.set(clave, { codigo } satisfies CodigoGuardado),
    ...claves.filter((otra) => otra !== clave).map((otra) => almacen.del(otra)),
  ])
}

export async function codigoDispositivo(branchId: string): Promise<string> {
  const guardado = await leerCopia<CodigoGuardado>(PREFIJO + branchId)
  return guardado?.codigo ?? `L${idDispositivo().replaceAll('-', '').slice(0, 4).toUpperCase()}`
}

export async function dispositivoRegistrado(branchId: string): Promise<boolean> {
  return Boolean((await leerCopia<CodigoGuardado>(PREFIJO + branchId))?.codigo)
}
