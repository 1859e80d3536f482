/*
 * Creates a user account through a backend function and returns either its id or the failure. The
 * address of a try that got no answer is remembered across renders, and only for that address may
 * a failure lead on to looking the account up and updating it instead of creating it.
 */
import { useRef } from 'react'
import { datosDe, type FormaUsuario } from '@/admin/personal/FormaUsuario.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { invocarFuncion, SIN_RESPUESTA } from '@/core/backend/invocarFuncion.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

export type Alta = { readonly id: string } | { readonly mensaje: string | null }

/**
 * Makes somebody's account. When an earlier try made it and its answer got lost, the address is taken: by him, who then
 * gets what the form says now.
 */
export function useAltaDeUsuario() {
  const sinRespuesta = useRef<string | null>(null)

  return async function crear(forma: FormaUsuario, branch_id: string | null): Promise<Alta> {
    const { email, password } = forma
    const { datos, fallo } = await invocarFuncion<{ readonly user: { readonly id: string } }>('create-user', {
      ...datosDe(forma),
      password,
      branch_id,
    })
    if (datos) return datos.user
    if (fallo.codigo === SIN_RESPUESTA) sinRespuesta.current = email
    // Without the match on the address, a refusal for one already in use would go on to overwrite
    // that account's data and password.
    const hecho = sinRespuesta.current === email && (await buscarCuenta(email))
    if (!hecho) return fallo
    const cambio = await invocarFuncion('update-user', { user_id: hecho, ...datosDe(forma), password })
    return cambio.fallo ?? { id: hecho }
  }
}

async function buscarCuenta(correo: string): Promise<string | undefined> {
  const { data } = await clienteBackend
    .from('profiles')
    .select('user_id')
    .eq('email', correo.trim().toLowerCase())
    .abortSignal(limiteDeEspera(true))
    .maybeSingle()
  return data?.user_id
}
