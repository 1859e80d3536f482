/*
 * Takes a new password twice, has it checked, and sends it to the backend for the signed-in
 * account. revisarClaveNueva answers with an objection or nothing; an objection is shown and ends
 * the attempt before any request. The outcome of the request is announced as a notice, and only
 * success empties the fields.
 */
import { Check } from 'lucide-react'
import { type SubmitEvent, useState, useTransition } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { revisarClaveNueva } from '@/core/marco/perfil/revisarClaveNueva.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { EntradaClave } from '@/ui/EntradaClave.tsx'

/** Changes the password of the account that is signed in. */
export function FormularioClave({ correo }: { readonly correo: string }) {
  const [nueva, setNueva] = useState('')
  const [confirmacion, setConfirmacion] = useState('')
  const [cambiando, empezarACambiar] = useTransition()
  // Enables the button as soon as both fields hold something. Two different entries can still be
  // submitted; the check on submit decides about them.
  const completa = nueva !== '' && confirmacion !== ''

  function alEnviar(evento: SubmitEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    evento.preventDefault()
    const reparo = revisarClaveNueva(nueva, confirmacion)
    if (reparo) {
      avisar.error('Error', { descripcion: reparo })
      return
    }
    // The transition lasts until the async function ends, so cambiando keeps the button busy
    // during the request.
    empezarACambiar(async () => {
      const { error } = await clienteBackend.auth.updateUser({ password: nueva })
      if (error) {
        avisar.error('Error', { descripcion: error.message })
        // Leaves both fields as typed, so the person can try again.
        return
      }
      avisar.exito('Contraseña actualizada', { descripcion: 'Tu contraseña se cambió correctamente' })
      setNueva('')
      setConfirmacion('')
    })
  }

  return (
    <form onSubmit={alEnviar} className="grid gap-4">
      {/* Tells a password manager whose password changes. */}
      <input type="text" autoComplete="username" value={correo} readOnly hidden />
      <Campo etiqueta="Nueva contraseña">
        <EntradaClave
          value={nueva}
          onChange={(evento) => setNueva(evento.target.value)}
          placeholder="Mínimo 6 caracteres"
          autoComplete="new-password"
        />
      </Campo>
      <Campo etiqueta="Confirmar contraseña">
        <EntradaClave
          value={confirmacion}
          onChange={(evento) => setConfirmacion(evento.target.value)}
          placeholder="Repite la nueva contraseña"
          autoComplete="new-password"
        />
      </Campo>
      <p role="status" className="flex min-h-5 items-center gap-1.5 text-sm text-success">
        {completa && nueva === confirmacion && (
          <>
            <Check aria-hidden className="size-4" />
            Las contraseñas coinciden
          </>
        )}
      </p>
      <Button type="submit" ocupado={cambiando} disabled={!completa}>
        {cambiando ? 'Cambiando...' : 'Cambiar Contraseña'}
      </Button>
    </form>
  )
}
