/*
 * Creates accounts for a list of invitations and writes each outcome back into the caller's list.
 * The branch is read once, before the first account; then the requests run in sequence, and each
 * answer is passed to setLista before the next request starts. A refused account becomes an error
 * on its own person and the run goes on, while a thrown failure ends the run and is reported by
 * avisarFallo.
 */
import type { Dispatch, SetStateAction } from 'react'
import { darDeAlta } from '@/admin/personal/darDeAlta.ts'
import { SIN_RESPUESTA } from '@/core/backend/invocarFuncion.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { avisarFallo, SOBRE_EL_PASO } from '@/platform/onboarding/avisarFallo.ts'
import { conResultado, type Invitacion } from '@/platform/onboarding/equipo/Invitacion.ts'
import { leerPrimeraSucursal } from '@/platform/onboarding/leerPrimeraSucursal.ts'
import { avisar } from '@/ui/avisos.tsx'
import { useTarea } from '@/ui/useTarea.ts'

/** Makes the accounts of these people, one after the other; the list shows what became of each. */
export function useAgregarPersonas(setLista: Dispatch<SetStateAction<Invitacion[]>>) {
  const [agregando, agregar] = useTarea(async (personas: readonly Invitacion[]) => {
    try {
      const empresa = idEmpresaActual()
      if (!empresa) throw new Error('Sin empresa activa')
      // Without it the first cashier would sign in and have no till.
      const sucursal = await leerPrimeraSucursal(empresa)
      if (await agregarTodas(personas, sucursal?.id ?? null)) {
        avisar.exito('Listo. Copia o envía el acceso a cada persona antes de continuar.', {
          sobre: SOBRE_EL_PASO,
          duracionMs: 6_000,
        })
      } else {
        avisar.error('Algunas personas no se pudieron agregar. Revisa los mensajes en rojo.', {
          sobre: SOBRE_EL_PASO,
        })
      }
    } catch (causa) {
      avisarFallo(causa)
    }
  })

  async function agregarTodas(personas: readonly Invitacion[], sucursal: string | null): Promise<boolean> {
    let todas = true
    for (const persona of personas) {
      const { clave, full_name, email, password, role } = persona
      const datos = { full_name: full_name.trim(), email: email.trim().toLowerCase(), password, role }
      const alta = await darDeAlta({ ...datos, phone: '', sucursales: [] }, sucursal, clave)
      const agregada = 'id' in alta
      const error = agregada ? null : (alta.mensaje ?? 'No se pudo crear')
      // Uses an updater, since the list may have been edited while the request ran; persona is
      // still the row as it was sent, which conResultado needs to tell the two apart.
      setLista((lista) => conResultado(lista, persona, error))
      todas &&= agregada
      // The others would wait as long for a line that is dead.
      if (!agregada && alta.codigo === SIN_RESPUESTA) break
    }
    // After an early stop this is false, and the people who were not reached keep the state they
    // had.
    return todas
  }

  return { agregando, agregar }
}
