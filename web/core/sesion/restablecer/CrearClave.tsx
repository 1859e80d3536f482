import { type SubmitEvent, useId, useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { MensajeDeFormulario } from '@/core/sesion/MensajeDeFormulario.tsx'
import {
  ENLACE_CADUCADO,
  mensajeDeGuardado,
  revisarClave,
} from '@/core/sesion/restablecer/mensajesDeRechazo.ts'
import { TituloDePaso } from '@/core/sesion/restablecer/TituloDePaso.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface CrearClaveProps {
  readonly alGuardar: () => void
  readonly alPedirOtro: () => void
}

/** Works with the session that the recovery link opened. */
export function CrearClave({ alGuardar, alPedirOtro }: CrearClaveProps) {
  const [mensaje, setMensaje] = useState<string | null>(null)
  const idMensaje = useId()
  const campo = {
    type: 'password',
    autoComplete: 'new-password',
    minLength: 8,
    required: true,
    'aria-invalid': mensaje ? true : undefined,
    'aria-describedby': mensaje ? idMensaje : undefined,
  } as const

  const [ocupado, guardar] = useTarea(async (evento: SubmitEvent<HTMLFormElement>) => {
    evento.preventDefault()
    const datos = new FormData(evento.currentTarget)
    const clave = String(datos.get('clave'))
    const reparo = revisarClave(clave, String(datos.get('repetida')))
    setMensaje(reparo)
    if (reparo) return
    const { error } = await clienteBackend.auth.updateUser({ password: clave })
    if (error) setMensaje(mensajeDeGuardado(error.message))
    else alGuardar()
  })

  return (
    // The browser's own remarks would come before ours, in its own words.
    <form onSubmit={guardar} noValidate className="grid gap-5">
      <TituloDePaso titulo="Crea tu contraseña nueva">Mínimo 8 caracteres.</TituloDePaso>
      <Campo etiqueta="Contraseña nueva">
        <Entrada name="clave" {...campo} />
      </Campo>
      <Campo etiqueta="Repítela">
        <Entrada name="repetida" {...campo} />
      </Campo>
      <MensajeDeFormulario id={idMensaje} texto={mensaje}>
        {mensaje === ENLACE_CADUCADO && (
          <Button variant="link" className="min-h-11 px-0" onClick={alPedirOtro}>
            Pedir otro enlace
          </Button>
        )}
      </MensajeDeFormulario>
      <Button type="submit" variant="brand" size="lg" ocupado={ocupado}>
        Guardar contraseña
      </Button>
    </form>
  )
}
