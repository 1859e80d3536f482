/*
 * Renders the second step: the owner's name, phone, email, password and consent. It keeps no state
 * of its own. Each change goes up through onCambio, leaving a field goes up through onTocar, and
 * falta then answers whether that field should show an error. What the backend refused arrives
 * separately, in rehusados and correoOcupado. The last button is a plain submit, so the component
 * has to stand inside a form that handles it.
 */
import { ArrowLeft } from 'lucide-react'
import type { ReactNode, Ref } from 'react'
import { Link } from 'react-router'
import { BotonRegistro } from '@/platform/signup/BotonRegistro.tsx'
import { CampoRegistro } from '@/platform/signup/CampoRegistro.tsx'
import { EntradaClave } from '@/platform/signup/EntradaClave.tsx'
import { ESTILO_CAMPO } from '@/platform/signup/estiloCampo.ts'
import { FuerzaClave } from '@/platform/signup/FuerzaClave.tsx'
import type { CampoRevisado, DatosRegistro } from '@/platform/signup/reglasRegistro.ts'

interface PasoCuentaProps {
  readonly datos: DatosRegistro
  /**
   * Each input sends just its own key, such as { telefono: '5512345' }. Whoever holds the data
   * must merge this into them and not put it in their place.
   */
  readonly onCambio: (cambios: Partial<DatosRegistro>) => void
  /** Whether a field that was touched lacks something. */
  readonly falta: (campo: CampoRevisado) => boolean
  /**
   * The text inputs call this when they lose the focus, the checkbox when it changes. From then on
   * falta follows the typing, and an error goes away as soon as the value is valid.
   */
  readonly onTocar: (campo: CampoRevisado) => void
  /** Names of the request that the backend refused. */
  readonly rehusados: readonly string[]
  /**
   * Marks the email as wrong and shows a paragraph below it. That text has links in it, and the
   * error of CampoRegistro takes a string, so it is built here with an alert role of its own.
   */
  readonly correoOcupado: boolean
  /** What went wrong with the form as a whole. */
  readonly aviso: ReactNode
  readonly enviando: boolean
  /**
   * The back button sets no type and gets "button" from BotonRegistro. It can therefore leave the
   * step without submitting the form.
   */
  readonly onVolver: () => void
  /**
   * Goes to the first input of the step, so that the parent can put the focus there on arrival.
   */
  readonly duenoRef: Ref<HTMLInputElement>
}

/**
 * Two sets of names meet here. falta takes those of the form, such as dueno and telefono, while
 * rehusados holds those of the request, owner_name and phone. A new field needs both. A refusal
 * gives the input its wrong look without words, as those come in aviso; a missing value brings its
 * own sentence.
 */
export function PasoCuenta({
  datos,
  onCambio,
  falta,
  onTocar,
  rehusados,
  correoOcupado,
  aviso,
  enviando,
  onVolver,
  duenoRef,
}: PasoCuentaProps) {
  const enlace = 'font-medium underline underline-offset-4'
  // The order of the password's props matters: aria-describedby stands after the spread lazos and
  // replaces the id of the error paragraph with that of FuerzaClave. For the same reason
  // CampoRegistro gets malo and no error there, since the words about a short password come from
  // the strength text. The documents next to the checkbox open in a new tab, which leaves the
  // typed data in place. In the field outside of the page, tabIndex and aria-hidden also spare
  // people with a keyboard or a screen reader, who would not know that it is to stay empty.
  return (
    <>
      <div className="grid gap-5 sm:grid-cols-2">
        <CampoRegistro
          etiqueta="Tu nombre"
          malo={rehusados.includes('owner_name')}
          error={falta('dueno') && 'Escribe tu nombre.'}
        >
          {(lazos) => (
            <input
              {...lazos}
              className={ESTILO_CAMPO}
              ref={duenoRef}
              value={datos.dueno}
              onChange={({ target }) => onCambio({ dueno: target.value })}
              onBlur={() => onTocar('dueno')}
              maxLength={80}
              autoComplete="name"
            />
          )}
        </CampoRegistro>
        <CampoRegistro
          etiqueta="Teléfono / WhatsApp"
          malo={rehusados.includes('phone')}
          error={falta('telefono') && 'Al menos 7 dígitos.'}
        >
          {(lazos) => (
            <input
              {...lazos}
              className={ESTILO_CAMPO}
              type="tel"
              value={datos.telefono}
              onChange={({ target }) => onCambio({ telefono: target.value })}
              onBlur={() => onTocar('telefono')}
              maxLength={30}
              autoComplete="tel"
            />
          )}
        </CampoRegistro>
      </div>

      <div>
        <CampoRegistro
          etiqueta="Correo"
          malo={correoOcupado || rehusados.includes('email')}
          error={falta('email') && 'Revisa tu correo, parece incompleto.'}
        >
          {(lazos) => (
            <input
              {...lazos}
              className={ESTILO_CAMPO}
              type="email"
              value={datos.email}
              onChange={({ target }) => onCambio({ email: target.value })}
              onBlur={() => onTocar('email')}
              maxLength={160}
              autoComplete="email"
              spellCheck={false}
            />
          )}
        </CampoRegistro>
        {correoOcupado && (
          <p role="alert" className="pt-1.5 text-sm text-destructive">
            Ese correo ya tiene cuenta.{' '}
            <Link to="/pos" className={enlace}>
              Inicia sesión
            </Link>{' '}
            o{' '}
            <Link to="/restablecer?de=pos" className={enlace}>
              recupera tu contraseña
            </Link>
            . Si es la cuenta con la que pides comida, escribe su contraseña y abrirás tu restaurante con
            ella.
          </p>
        )}
      </div>

      <div>
        <CampoRegistro etiqueta="Contraseña" malo={falta('password') || rehusados.includes('password')}>
          {(lazos) => (
            <EntradaClave
              {...lazos}
              aria-describedby="fuerza-clave"
              value={datos.password}
              onChange={({ target }) => onCambio({ password: target.value })}
              onBlur={() => onTocar('password')}
              maxLength={72}
              autoComplete="new-password"
            />
          )}
        </CampoRegistro>
        <FuerzaClave id="fuerza-clave" clave={datos.password} corta={falta('password')} />
      </div>

      {/* Far outside of the page and named like a field that robots fill in. Password managers would too, and their
          people be taken for robots. */}
      <div aria-hidden className="absolute -left-[9999px] size-0 overflow-hidden">
        <label>
          Sitio web
          <input
            name="website"
            tabIndex={-1}
            autoComplete="off"
            data-1p-ignore
            data-bwignore
            data-lpignore="true"
            value={datos.website}
            onChange={({ target }) => onCambio({ website: target.value })}
          />
        </label>
      </div>

      <div>
        <label className="flex min-h-11 cursor-pointer items-start gap-3 py-2.5 text-sm leading-relaxed">
          <input
            type="checkbox"
            checked={datos.terminos}
            onChange={({ target }) => {
              // Touched at the change and not on leaving, so that taking the tick away shows the
              // message at once. A first tick shows none, because the field is then touched and
              // valid.
              onTocar('terminos')
              onCambio({ terminos: target.checked })
            }}
            aria-describedby="falta-terminos"
            aria-invalid={falta('terminos') || undefined}
            className="mt-0.5 size-5 shrink-0 accent-marino"
          />
          <span>
            Acepto los{' '}
            <Link to="/terminos" target="_blank" className={enlace}>
              términos del servicio
            </Link>{' '}
            y el{' '}
            <Link to="/privacidad" target="_blank" className={enlace}>
              aviso de privacidad
            </Link>{' '}
            de Tavrix.
          </span>
        </label>
        <p id="falta-terminos" aria-live="polite" className="text-sm text-destructive">
          {falta('terminos') && 'Necesitas aceptarlos para continuar.'}
        </p>
      </div>

      {aviso}
      <div className="flex gap-3">
        <BotonRegistro
          variante="contorno"
          aria-label="Volver a tu restaurante"
          disabled={enviando}
          onClick={onVolver}
        >
          <ArrowLeft aria-hidden />
        </BotonRegistro>
        <BotonRegistro type="submit" ocupado={enviando} className="grow">
          <span>{enviando ? 'Creando tu restaurante…' : 'Crear mi restaurante'}</span>
        </BotonRegistro>
      </div>
    </>
  )
}
