/*
 * Shows a text button that, once pressed, gives way to a form with a single email input. Sending
 * it calls crearRestaurante with the same sign-up data under the new address, and with the former
 * address as second argument. A reply goes up through onCorregido together with the new address. A
 * refusal stays here as an error at the field, and the form can be sent again.
 */
import { type SubmitEvent, useState } from 'react'
import { BotonRegistro } from '@/platform/signup/BotonRegistro.tsx'
import { crearRestaurante, type RespuestaRegistro } from '@/platform/signup/backendDelAlta.ts'
import { CampoRegistro } from '@/platform/signup/CampoRegistro.tsx'
import { ESTILO_CAMPO } from '@/platform/signup/estiloCampo.ts'
import { type DatosRegistro, revisarDatos } from '@/platform/signup/reglasRegistro.ts'

interface CorregirCorreoProps {
  readonly datos: DatosRegistro
  readonly onCorregido: (email: string, respuesta: RespuestaRegistro) => void
}

/** One wrong letter, and nobody could come into the restaurant, whose name would be taken too. */
export function CorregirCorreo({ datos, onCorregido }: CorregirCorreoProps) {
  // Null means that the form is closed. An input that was cleared holds an empty string and must
  // keep the form open, so the test below is for null and not for any falsy value.
  const [email, setEmail] = useState<string | null>(null)
  const [enviando, setEnviando] = useState(false)
  const [error, setError] = useState<string | null>(null)

  if (email === null) {
    return (
      <button
        type="button"
        onClick={() => setEmail(datos.email)}
        className="-my-3 min-h-11 justify-self-start text-left font-medium underline underline-offset-4"
      >
        ¿No es tu correo? Corrígelo
      </button>
    )
  }

  async function enviar(evento: SubmitEvent<HTMLFormElement>) {
    evento.preventDefault()
    // TypeScript does not carry the null check above into this function, hence the fallback to an
    // empty string.
    const corregidos = { ...datos, email: email ?? '' }
    // Just the verdict on the email counts, as it is the one value that can be changed here.
    if (!revisarDatos(corregidos).email) return setError('Revisa tu correo, parece incompleto.')
    setError(null)
    setEnviando(true)
    const resultado = await crearRestaurante(corregidos, datos.email.trim())
    setEnviando(false)
    if ('respuesta' in resultado) return onCorregido(corregidos.email, resultado.respuesta)
    // With || an empty message falls back to the fixed text too, which ?? would let through.
    setError(resultado.rechazo.error || 'No pudimos cambiarlo. Intenta de nuevo.')
  }

  return (
    <form noValidate onSubmit={enviar} className="grid gap-3">
      <CampoRegistro etiqueta="Tu correo" error={error}>
        {(lazos) => (
          <input
            {...lazos}
            ref={enfocar}
            type="email"
            autoComplete="email"
            maxLength={160}
            value={email}
            onChange={({ target }) => setEmail(target.value)}
            className={ESTILO_CAMPO}
          />
        )}
      </CampoRegistro>
      <BotonRegistro type="submit" variante="contorno" ocupado={enviando}>
        Mandarlo a este correo
      </BotonRegistro>
    </form>
  )
}

/**
 * Kept outside of the component so that it is the same function at each render. React calls a ref
 * callback again when it gets a new one, which would pull the focus back to the input whenever the
 * state changes.
 */
const enfocar = (campo: HTMLInputElement | null) => campo?.focus()
