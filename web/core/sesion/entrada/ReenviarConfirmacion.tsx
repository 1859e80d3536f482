import { useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { origenSitioPublico } from '@/core/empresa/origenSitioPublico.ts'
import { esperarEnlace } from '@/core/sesion/enlace/enlacesPedidos.ts'
import { Button } from '@/ui/Button.tsx'

interface ReenviarConfirmacionProps {
  readonly correo: string
  /** The page to which the link leads. */
  readonly vuelta: '/' | '/pos'
}

/** The link in the mail is good for an hour: whoever comes later gets another one. */
export function ReenviarConfirmacion({ correo, vuelta }: ReenviarConfirmacionProps) {
  const [estado, setEstado] = useState<'listo' | 'enCurso' | 'enviado' | 'fallido'>('listo')

  async function reenviar() {
    setEstado('enCurso')
    esperarEnlace(correo)
    const { error } = await clienteBackend.auth.resend({
      type: 'signup',
      email: correo,
      options: { emailRedirectTo: `${origenSitioPublico()}${vuelta}` },
    })
    setEstado(error ? 'fallido' : 'enviado')
  }

  if (estado === 'enviado') return <p className="text-success">Listo, te mandamos otro enlace a {correo}.</p>
  return (
    <>
      {estado === 'fallido' && <p>No pudimos mandarlo ahora. Espera un minuto e intenta de nuevo.</p>}
      <Button variant="link" className="min-h-11 px-0" ocupado={estado === 'enCurso'} onClick={reenviar}>
        Mandarme otro enlace
      </Button>
    </>
  )
}
