import { useRef } from 'react'
import type { Database } from '@/core/backend/esquema.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { PACIENCIA_LARGA_MS } from '@/core/conexion/limiteDeEspera.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'

type Funciones = Database['public']['Functions']
type ConClave = {
  [Nombre in keyof Funciones]: 'p_clave' extends keyof Funciones[Nombre]['Args'] ? Nombre : never
}[keyof Funciones]

type Envio<Datos> =
  | { readonly hecho: true; readonly datos: Datos }
  /** `sinRespuesta`: it may count already. People are told to send it again, so the form has to stay open. */
  | {
      readonly hecho: false
      readonly sinRespuesta: boolean
      readonly mensaje: string
      readonly hint?: string | null | undefined
    }

const SIN_RESPUESTA = 'No hubo respuesta. Envíalo otra vez: no se registrará dos veces.'

/**
 * Sends what a form says, under a key that the form keeps until it hears of a success: sent again after an answer got
 * lost, it counts once. The backend refuses what was changed in between, since both versions would count.
 *
 * After every try `releer` reads again what the screen shows, also without an answer: whoever closes the form and still
 * finds the old stock books the same again.
 */
export function useEnvioUnico(releer: () => unknown) {
  const clave = useRef<string | null>(null)

  return async function enviar<Nombre extends ConClave>(
    nombre: Nombre,
    argumentos: Omit<Funciones[Nombre]['Args'], 'p_clave'>,
  ): Promise<Envio<Funciones[Nombre]['Returns']>> {
    clave.current ??= nuevoUuid()
    const { data, error } = await rpcSeguro(
      nombre,
      { ...argumentos, p_clave: clave.current } as Funciones[Nombre]['Args'],
      { esperaMs: PACIENCIA_LARGA_MS },
    )
    // Whoever has read that the first version counts, and sends another, means both to count: it gets a key of its own.
    if (!error || error.hint === 'ya_registrado') clave.current = null
    // Whoever shows what has changed meanwhile reads it by himself.
    if (error?.hint !== 'cuenta_cambiada') void releer()
    if (!error) return { hecho: true, datos: data as Funciones[Nombre]['Returns'] }
    const sinRespuesta = esErrorTransitorio(error)
    return {
      hecho: false,
      sinRespuesta,
      mensaje: sinRespuesta ? SIN_RESPUESTA : error.message,
      hint: error.hint,
    }
  }
}
