import { isAuthError, isAuthRetryableFetchError } from '@supabase/supabase-js'
import { ArrowRight } from 'lucide-react'
import { type SubmitEvent, useId, useRef, useState } from 'react'
import { Link } from 'react-router'
import { cambiarLlegada, llegadaPorEnlace } from '@/core/dominio/llegadaPorEnlace.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { ReenviarConfirmacion } from '@/core/sesion/entrada/ReenviarConfirmacion.tsx'
import { esPantalla } from '@/core/sesion/esPantalla.ts'
import { MensajeDeFormulario } from '@/core/sesion/MensajeDeFormulario.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { EntradaClave } from '@/ui/EntradaClave.tsx'

export function FormularioEntrada() {
  const { company } = useTenant()
  const { user, sinConfirmar, signIn } = useAuth()
  const [enCurso, setEnCurso] = useState(false)
  const [rechazo, setRechazo] = useState<string | null>(null)
  /** An address that is not proven yet, though its password was right. */
  const [porConfirmar, setPorConfirmar] = useState<string | null>(null)
  /** The link in a mail led here and no longer works, as a confirmation does after an hour. */
  const [enlaceFallido, setEnlaceFallido] = useState(llegadaPorEnlace()?.tipo === 'fallida')
  /** The address that was refused last. */
  const rechazado = useRef<string | null>(null)
  const clave = useRef<HTMLInputElement>(null)
  const idMensaje = useId()
  const enRechazo = {
    'aria-invalid': rechazo ? true : undefined,
    'aria-describedby': rechazo ? idMensaje : undefined,
  }
  // Once signed in, the screen moves on as soon as the role is known.
  const ocupado = enCurso || (user !== null && !esPantalla(user) && !sinConfirmar)

  async function entrar(evento: SubmitEvent<HTMLFormElement>) {
    evento.preventDefault()
    const datos = new FormData(evento.currentTarget)
    setEnCurso(true)
    setRechazo(null)
    setEnlaceFallido(false)
    cambiarLlegada(null)
    const correo = String(datos.get('email'))
    const { error } = await signIn(correo, String(datos.get('password')))
    const faltaConfirmar = isAuthError(error) && error.code === 'email_not_confirmed'
    setPorConfirmar(faltaConfirmar ? correo : null)
    setEnCurso(false)
    if (!error || faltaConfirmar) return
    setRechazo(mensajeDeRechazo(error, rechazado.current === correo))
    rechazado.current = correo
    clave.current?.focus()
  }

  function mensaje(): string | null {
    if (rechazo) return rechazo
    if (enlaceFallido) return 'Ese enlace ya se usó o venció. Entra con tu correo y tu contraseña.'
    if (porConfirmar) return 'Falta confirmar tu correo: abre el enlace que te mandamos.'
    return sinConfirmar && !enCurso ? 'No pudimos confirmar tu puesto. Inténtalo de nuevo.' : null
  }

  return (
    <form
      onSubmit={entrar}
      onInput={() => {
        setRechazo(null)
        setPorConfirmar(null)
      }}
      className="grid gap-5"
    >
      <Campo etiqueta="Correo electrónico">
        <Entrada
          {...enRechazo}
          type="email"
          name="email"
          autoComplete="email"
          placeholder="nombre@correo.com"
          required
        />
      </Campo>
      <Campo
        etiqueta="Contraseña"
        junto={
          <Link to="/restablecer?de=pos" className="text-enfasis underline-offset-4 hover:underline">
            ¿Olvidaste tu contraseña?
          </Link>
        }
      >
        <EntradaClave
          {...enRechazo}
          ref={clave}
          name="password"
          autoComplete="current-password"
          placeholder="••••••••"
          required
        />
      </Campo>
      <MensajeDeFormulario id={idMensaje} texto={mensaje()}>
        {porConfirmar && <ReenviarConfirmacion key={porConfirmar} correo={porConfirmar} vuelta="/pos" />}
      </MensajeDeFormulario>
      <Button
        type="submit"
        variant="brand"
        size="lg"
        ocupado={ocupado}
        className={company ? '' : 'bg-[#273955] text-white shadow-none hover:bg-[#273955]/90'}
      >
        <span>{ocupado ? 'Iniciando sesión…' : 'Iniciar sesión'}</span>
        {!ocupado && <ArrowRight aria-hidden />}
      </Button>
    </form>
  )
}

function mensajeDeRechazo(error: Error, otraVez: boolean): string {
  if (isAuthRetryableFetchError(error)) return 'No hay conexión. Revisa tu internet e intenta de nuevo.'
  // Somebody else may have guessed at this account: the link in a mail opens it all the same.
  if (isAuthError(error) && error.status === 429) {
    return 'Hubo demasiados intentos. Espera 15 minutos, o entra ya desde «¿Olvidaste tu contraseña?».'
  }
  // A password may have been taken from its account, as from whoever is made an operator. Said to everybody alike: the
  // answer must not tell which accounts there are.
  if (otraVez) {
    return 'Correo o contraseña incorrectos. Si son los de siempre, puede que tu contraseña ya no valga: crea una nueva en «¿Olvidaste tu contraseña?».'
  }
  return 'Correo o contraseña incorrectos. Revísalos e intenta de nuevo.'
}
