/*
 * Tells a new restaurant what to do next: its addresses, the way to the login and, unless the
 * account was known before, help with the confirmation mail. The answer of the sign-up picks the
 * wording, while `useReenvio` keeps the countdown and the outcome of mailing again. A corrected
 * address is not kept here but handed up through `onCorregido`, and comes back as new props.
 */
import { clsx } from 'clsx'
import { ArrowRight, MailCheck } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { datosSoporte } from '@/core/dominio/datosSoporte.ts'
import { urlRestaurante } from '@/core/dominio/urlRestaurante.ts'
import { BotonEnlace } from '@/platform/marketing/bloques/BotonEnlace.tsx'
import { enlaceChatSoporte, enlaceCorreoSoporte } from '@/platform/marketing/contenido/enlacesSoporte.ts'
import { BotonRegistro } from '@/platform/signup/BotonRegistro.tsx'
import { type RespuestaRegistro, reenviarConfirmacion } from '@/platform/signup/backendDelAlta.ts'
import { CorregirCorreo } from '@/platform/signup/CorregirCorreo.tsx'
import type { DatosRegistro } from '@/platform/signup/reglasRegistro.ts'
import { useTarea } from '@/ui/useTarea.ts'

/**
 * Seconds the resend button stays shut, counted from the opening of this screen and again after
 * each attempt.
 */
const ESPERA_REENVIO = 60

interface RegistroListoProps {
  readonly respuesta: RespuestaRegistro
  readonly datos: DatosRegistro
  /** The mail went to a mistyped address, and now to this one. */
  readonly onCorregido: (email: string, respuesta: RespuestaRegistro) => void
}

/** The restaurant is there; what is left to do waits in the mail. */
export function RegistroListo({ respuesta, datos, onCorregido }: RegistroListoProps) {
  // `conocida` is looked at before `email_sent` and may be missing, which counts as an account
  // that still has to be confirmed.
  const { slug, login_url, email_sent, conocida } = respuesta
  // Trimmed just as `crearRestaurante` trims it, so the mail is sent again to the very address the
  // account was opened with.
  const email = datos.email.trim()
  const titulo = useRef<HTMLHeadingElement>(null)
  // The button that had the focus went away with the form. Focus moves to the heading once, on
  // mounting, so that keyboards and screen readers go on from here; `tabIndex={-1}` allows this
  // without adding a tab stop.
  useEffect(() => titulo.current?.focus({ preventScroll: true }), [])
  const reenvio = useReenvio(email, login_url)
  const sitio = urlRestaurante(slug).replace(/^https?:\/\//, '')
  // Can come back empty, and then the sentence at the bottom names the mail address alone.
  const chat = enlaceChatSoporte(`Hola, no me llegó el correo de confirmación de Tavrix (${email}).`)
  const enlace = 'font-medium underline underline-offset-4'
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-6">
      <MailCheck className="size-12 text-enfasis" strokeWidth={1.5} aria-hidden />
      <h1 ref={titulo} tabIndex={-1} className="rotulo outline-none">
        ¡Tu restaurante está listo!
      </h1>
      <p role="status" className="text-lg leading-relaxed break-words">
        {conocida ? (
          <>
            Entra con <strong>{email}</strong> y la contraseña que ya usabas.
          </>
        ) : email_sent ? (
          <>
            Te mandamos un correo a <strong>{email}</strong>. Abre el enlace para confirmar tu cuenta y
            entrar.
          </>
        ) : (
          <>
            Confirma tu correo <strong>{email}</strong> para entrar. Si no te llega en unos minutos, pide que
            te lo reenviemos.
          </>
        )}
      </p>
      {!conocida && <CorregirCorreo datos={datos} onCorregido={onCorregido} />}
      <div className="grid gap-4 rounded-xl bg-niebla p-5">
        <dl className="grid gap-3 break-words">
          <div>
            <dt className="text-sm text-muted-foreground">Tu sitio</dt>
            <dd className="font-semibold">{sitio}</dd>
          </div>
          <div>
            <dt className="text-sm text-muted-foreground">Sistema (POS)</dt>
            <dd className="font-semibold">{sitio}/pos</dd>
          </div>
        </dl>
        <p className="text-sm text-muted-foreground">
          Al entrar por primera vez te guiaremos para dejar todo listo.
        </p>
      </div>
      <div className="grid gap-3 sm:flex">
        <BotonEnlace a={login_url} grande className="whitespace-nowrap sm:px-5 sm:text-base">
          Ir a iniciar sesión <ArrowRight aria-hidden />
        </BotonEnlace>
        {!conocida && (
          <BotonRegistro
            variante="contorno"
            ocupado={reenvio.enviando}
            disabled={reenvio.faltan > 0}
            onClick={reenvio.enviar}
            className="whitespace-nowrap tabular-nums sm:px-5 sm:text-base"
          >
            {reenvio.faltan > 0 ? `Reenviar correo (${reenvio.faltan} s)` : 'Reenviar correo'}
          </BotonRegistro>
        )}
      </div>
      <p
        aria-live="polite"
        className={clsx(
          '-mt-3 text-sm break-words',
          reenvio.resultado === 'enviado' ? 'text-success' : 'text-destructive',
        )}
      >
        {reenvio.resultado === 'enviado' &&
          `Listo, te lo volvimos a mandar a ${email}. Revisa también tu carpeta de spam o promociones.`}
        {reenvio.resultado === 'fallido' &&
          'No pudimos reenviar el correo ahora. Espera un momento e inténtalo de nuevo, o escríbenos.'}
      </p>
      {!conocida && (
        <p className="text-sm text-muted-foreground">
          ¿No te llega el correo? Escríbenos a{' '}
          <a href={enlaceCorreoSoporte('No me llegó el correo de confirmación de Tavrix')} className={enlace}>
            {datosSoporte().email}
          </a>
          {chat && (
            <>
              {' '}
              o por{' '}
              <a href={chat} target="_blank" rel="noreferrer" className={enlace}>
                WhatsApp
              </a>
            </>
          )}
          .
        </p>
      )}
    </div>
  )
}

/**
 * Keeps the resend button shut for a while and tells how the last attempt went. `enviar` wipes the
 * old outcome, mails, starts the wait anew and only then sets the new outcome.
 */
function useReenvio(email: string, login_url: string) {
  const [faltan, setFaltan] = useState(ESPERA_REENVIO)
  const [resultado, setResultado] = useState<'enviado' | 'fallido' | null>(null)
  // The effect hangs on this boolean and not on the number, so a single interval runs from 60 down
  // to 0 instead of being set up again every second. Going from 0 back to 60 flips it and starts
  // the next one.
  const espera = faltan > 0

  useEffect(() => {
    if (!espera) return
    // The interval outlives many renders, so it counts from the current value and not from the one
    // it was created with.
    const reloj = setInterval(() => setFaltan((segundos) => Math.max(segundos - 1, 0)), 1_000)
    return () => clearInterval(reloj)
  }, [espera])

  const [enviando, enviar] = useTarea(async () => {
    // Emptying the live region first lets a second attempt with the same outcome be announced
    // again.
    setResultado(null)
    const salio = await reenviarConfirmacion(email, login_url)
    // Reached after a failure too, since `reenviarConfirmacion` gives false instead of throwing.
    // The wait counts from the end of the call, not from the press.
    setFaltan(ESPERA_REENVIO)
    setResultado(salio ? 'enviado' : 'fallido')
  })
  return { faltan, enviando, resultado, enviar }
}
