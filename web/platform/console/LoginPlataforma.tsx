/*
 * Signs a person in to the platform console with an e-mail address and a password. Both inputs are
 * controlled by state, and a third state follows the attempt. Submitting the form hands the two
 * values to signIn, and the error in its answer decides whether the message above the button
 * appears. Nothing here navigates after a success.
 */
import { type SubmitEvent, useState } from 'react'
import { Link } from 'react-router'
import { LogoPlataforma } from '@/core/empresa/LogoPlataforma.tsx'
import { MensajeDeFormulario } from '@/core/sesion/MensajeDeFormulario.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { EntradaClave } from '@/ui/EntradaClave.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

export function LoginPlataforma() {
  const { signIn } = useAuth()
  const [correo, setCorreo] = useState('')
  const [clave, setClave] = useState('')
  // One state in place of two flags, so the button cannot be busy while the rejection is on show.
  const [envio, setEnvio] = useState<'ninguno' | 'enCurso' | 'rechazado'>('ninguno')

  async function entrar(evento: SubmitEvent<HTMLFormElement>) {
    // Without this the browser would send the form itself and load a new document, and the typed
    // values would be lost.
    evento.preventDefault()
    // Leaving 'rechazado' here also takes away the message of an earlier attempt.
    setEnvio('enCurso')
    // Only the address is trimmed: a space may belong to a password, so that goes out exactly as
    // typed.
    const { error } = await signIn(correo.trim(), clave)
    setEnvio(error ? 'rechazado' : 'ninguno')
  }

  return (
    <main className="grid min-h-dvh place-content-center justify-items-center gap-6 p-4 sm:p-6">
      <LogoPlataforma className="h-8" />
      <Tarjeta className="w-[min(24rem,calc(100vw-2rem))] p-6">
        <h1 className="mb-6 text-xl font-semibold">Consola de plataforma</h1>
        <form onSubmit={entrar} className="grid gap-5">
          <Campo etiqueta="Correo">
            <Entrada
              type="email"
              autoComplete="username"
              value={correo}
              onChange={({ target }) => setCorreo(target.value)}
            />
          </Campo>
          <Campo
            etiqueta="Contraseña"
            junto={
              <Link to="/restablecer" className="text-enfasis underline-offset-4 hover:underline">
                ¿Olvidaste tu contraseña?
              </Link>
            }
          >
            <EntradaClave
              autoComplete="current-password"
              value={clave}
              onChange={({ target }) => setClave(target.value)}
            />
          </Campo>
          <MensajeDeFormulario texto={envio === 'rechazado' ? 'Correo o contraseña incorrectos' : null} />
          <Button
            type="submit"
            size="lg"
            className="w-full"
            ocupado={envio === 'enCurso'}
            disabled={!correo.trim() || !clave}
          >
            Entrar
          </Button>
        </form>
      </Tarjeta>
    </main>
  )
}
