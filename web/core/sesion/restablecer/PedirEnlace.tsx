import { type SubmitEvent, useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { cambiarLlegada, llegadaPorEnlace } from '@/core/dominio/llegadaPorEnlace.ts'
import { origenSitioPublico } from '@/core/empresa/origenSitioPublico.ts'
import { esperarEnlace } from '@/core/sesion/enlace/enlacesPedidos.ts'
import { MensajeDeFormulario } from '@/core/sesion/MensajeDeFormulario.tsx'
import { ENLACE_CADUCADO, mensajeDeEnvio } from '@/core/sesion/restablecer/mensajesDeRechazo.ts'
import { TituloDePaso } from '@/core/sesion/restablecer/TituloDePaso.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { useTarea } from '@/ui/useTarea.ts'

interface PedirEnlaceProps {
  readonly delPersonal: boolean
  readonly alEnviar: (correo: string) => void
}

export function PedirEnlace({ delPersonal, alEnviar }: PedirEnlaceProps) {
  const [mensaje, setMensaje] = useState(llegadaPorEnlace()?.tipo === 'fallida' ? ENLACE_CADUCADO : null)

  const [ocupado, pedir] = useTarea(async (evento: SubmitEvent<HTMLFormElement>) => {
    evento.preventDefault()
    const correo = String(new FormData(evento.currentTarget).get('email')).trim()
    setMensaje(null)
    esperarEnlace(correo)
    const { error } = await clienteBackend.auth.resetPasswordForEmail(correo, {
      redirectTo: `${origenSitioPublico()}/restablecer${delPersonal ? '?de=pos' : ''}`,
    })
    if (error) return setMensaje(mensajeDeEnvio(error.message))
    cambiarLlegada(null)
    alEnviar(correo)
  })

  return (
    <form onSubmit={pedir} className="grid gap-5">
      <TituloDePaso titulo="¿Olvidaste tu contraseña?">
        Escribe el correo de tu cuenta y te enviamos un enlace para crear una nueva.
      </TituloDePaso>
      <Campo etiqueta="Correo electrónico">
        <Entrada type="email" name="email" autoComplete="email" placeholder="nombre@correo.com" required />
      </Campo>
      <MensajeDeFormulario texto={mensaje} />
      <Button type="submit" variant="brand" size="lg" ocupado={ocupado}>
        Enviar enlace
      </Button>
    </form>
  )
}
