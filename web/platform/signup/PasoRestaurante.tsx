/*
 * Renders the first step: name, web address, city and country. Until the address has been edited
 * by hand, each change of the name writes a new address along with it. The verdict on the address
 * comes in from the parent as an EstadoSlug; it colours the frame, fills the line below it and
 * keeps the button busy while a check runs. Typing an address and picking a suggestion both go
 * through elegirSlug.
 */
import { clsx } from 'clsx'
import { ArrowRight, Check, LoaderCircle, X } from 'lucide-react'
import type { ReactNode, Ref } from 'react'
import { dominioRaiz } from '@/core/dominio/dominioRaiz.ts'
import { MENSAJES_SUBDOMINIO, slugSubdominio } from '@/core/dominio/subdominio.ts'
import { BotonRegistro } from '@/platform/signup/BotonRegistro.tsx'
import { CampoRegistro } from '@/platform/signup/CampoRegistro.tsx'
import { ESTILO_CAMPO } from '@/platform/signup/estiloCampo.ts'
import { type DatosRegistro, soloDeDireccion } from '@/platform/signup/reglasRegistro.ts'
import type { EstadoSlug } from '@/platform/signup/useDireccionWeb.ts'
import { PAISES, paisDe } from '../../../supabase/functions/_comun/paises.ts'

interface PasoRestauranteProps {
  readonly datos: DatosRegistro
  /**
   * While the address follows the name, both travel in one call, so the parent never holds a new
   * name with the address of the old one.
   */
  readonly onCambio: (cambios: Partial<DatosRegistro>) => void
  /** Whether the address no longer follows the name. */
  readonly slugEditado: boolean
  /**
   * Called at each edit of the address, so it has to bear being called again. In
   * FormularioRegistro it sets a flag that is not taken back, even if the address is emptied.
   */
  readonly onEditarSlug: () => void
  /**
   * disponible has three values: true for a free address, false for a refused one and null for one
   * without a verdict. Tests for false must be exact, or an undecided address would be marked as
   * wrong.
   */
  readonly direccion: EstadoSlug
  readonly faltaNombre: boolean
  readonly onTocarNombre: () => void
  /** Names of the request that the backend refused. */
  readonly rehusados: readonly string[]
  /** What went wrong with the form as a whole. */
  readonly aviso: ReactNode
  readonly nombreRef: Ref<HTMLInputElement>
  /**
   * Lets the parent put the focus on the address when the name is fine and the address is what
   * holds the person back.
   */
  readonly slugRef: Ref<HTMLInputElement>
}

export function PasoRestaurante({
  datos,
  onCambio,
  slugEditado,
  onEditarSlug,
  direccion,
  faltaNombre,
  onTocarNombre,
  rehusados,
  aviso,
  nombreRef,
  slugRef,
}: PasoRestauranteProps) {
  // Worked out from the country at each render and not sent with the changes. The line below shows
  // the first zone with its underscores as blanks: "America/Mexico_City" reads "America/Mexico
  // City".
  const { currency, zonas } = paisDe(datos.pais)
  // A picked suggestion counts as an edit by hand too. Otherwise the next letter in the name would
  // overwrite it. Typed text passes through soloDeDireccion before it comes here, while
  // suggestions are taken as they are.
  function elegirSlug(slug: string) {
    onEditarSlug()
    onCambio({ slug })
  }
  // The green frame wins over the red one. rehusados keeps "slug" until the next send, so after a
  // refusal a new address that proves free would otherwise still look wrong. The line under the
  // address is a live region that stays mounted while its content changes, which lets screen
  // readers tell each new verdict. Its minimum height keeps the fields below from jumping when it
  // is empty.
  return (
    <>
      <CampoRegistro
        etiqueta="Nombre del restaurante"
        malo={rehusados.includes('restaurant_name')}
        error={faltaNombre && 'Escribe el nombre de tu restaurante.'}
      >
        {(lazos) => (
          <input
            {...lazos}
            ref={nombreRef}
            className={ESTILO_CAMPO}
            value={datos.nombre}
            onChange={({ target: { value: nombre } }) =>
              onCambio(slugEditado ? { nombre } : { nombre, slug: slugSubdominio(nombre) })
            }
            onBlur={onTocarNombre}
            maxLength={80}
            autoComplete="organization"
          />
        )}
      </CampoRegistro>

      <div>
        <label htmlFor="direccion-web" className="mb-1.5 block text-sm font-medium">
          Dirección web
        </label>
        <div
          className={clsx(
            ESTILO_CAMPO,
            'flex items-center focus-within:border-foreground focus-within:outline-1 focus-within:outline-foreground',
            direccion.disponible && 'border-success inset-ring inset-ring-success',
            !direccion.disponible &&
              (rehusados.includes('slug') || direccion.motivo) &&
              'border-destructive inset-ring inset-ring-destructive',
          )}
        >
          <span aria-hidden className="hidden text-muted-foreground sm:inline">
            https://
          </span>
          <input
            ref={slugRef}
            id="direccion-web"
            value={datos.slug}
            onChange={({ target }) => elegirSlug(soloDeDireccion(target.value))}
            maxLength={40}
            autoComplete="off"
            autoCapitalize="none"
            autoCorrect="off"
            spellCheck={false}
            aria-describedby="direccion-web-estado"
            aria-invalid={direccion.disponible === false || undefined}
            className="h-full w-0 min-w-0 grow bg-transparent outline-none"
          />
          <span className="shrink-0 text-muted-foreground">.{dominioRaiz()}</span>
        </div>
        <div id="direccion-web-estado" aria-live="polite" className="min-h-7 pt-1.5 text-sm">
          <EstadoDireccion slug={datos.slug} direccion={direccion} onElegir={elegirSlug} />
        </div>
      </div>

      <div className="grid gap-5 sm:grid-cols-2">
        <CampoRegistro etiqueta="Ciudad" opcional>
          {(lazos) => (
            <input
              {...lazos}
              className={ESTILO_CAMPO}
              value={datos.ciudad}
              onChange={({ target }) => onCambio({ ciudad: target.value })}
              maxLength={80}
              autoComplete="address-level2"
            />
          )}
        </CampoRegistro>
        <CampoRegistro etiqueta="País">
          {(lazos) => (
            <select
              {...lazos}
              value={datos.pais}
              onChange={({ target }) => onCambio({ pais: target.value })}
              className={ESTILO_CAMPO}
            >
              {PAISES.map(({ code, name }) => (
                <option key={code} value={code}>
                  {name}
                </option>
              ))}
            </select>
          )}
        </CampoRegistro>
      </div>
      <p className="text-sm text-muted-foreground">
        Moneda {currency} · zona horaria {zonas[0].replaceAll('_', ' ')} · puedes cambiarlas después.
      </p>

      {aviso}
      <BotonRegistro type="submit" ocupado={direccion.revisando}>
        {direccion.revisando ? (
          'Revisando dirección…'
        ) : (
          <>
            Continuar <ArrowRight aria-hidden />
          </>
        )}
      </BotonRegistro>
    </>
  )
}

interface EstadoDireccionProps {
  readonly slug: string
  readonly direccion: EstadoSlug
  /**
   * Gets the suggestion just as it is shown on its button.
   */
  readonly onElegir: (slug: string) => void
}

/**
 * The order of the cases matters, as each one relies on those before it: no address, a running
 * check, a free address, no verdict, and at last a refusal.
 */
function EstadoDireccion({ slug, direccion, onElegir }: EstadoDireccionProps) {
  const { revisando, disponible, motivo, sugerencias } = direccion
  const linea = 'flex items-start gap-1.5'
  // Comes first, so that an emptied field shows the hint whatever verdict is still in direccion.
  if (!slug) {
    return <p className="text-muted-foreground">Aquí estará tu tienda en línea y tu sistema.</p>
  }
  // Before the verdicts, so that one left from an earlier address is not shown as that of the
  // address being checked.
  if (revisando) {
    return (
      <p className={clsx(linea, 'text-muted-foreground')}>
        <LoaderCircle className="mt-0.5 size-4 shrink-0 animate-spin" aria-hidden /> Revisando…
      </p>
    )
  }
  if (disponible) {
    return (
      <p className={clsx(linea, 'text-success')}>
        <Check className="mt-0.5 size-4 shrink-0" aria-hidden />
        <span className="min-w-0 break-words">
          <strong>
            {slug}.{dominioRaiz()}
          </strong>{' '}
          está disponible
        </span>
      </p>
    )
  }
  // No verdict, no reason and no running check: the check itself has failed. In
  // FormularioRegistro, pressing the button in this state asks again.
  if (disponible === null && !motivo) {
    return (
      <p className="text-destructive">No pudimos revisar la dirección. Intenta de nuevo en un momento.</p>
    )
  }
  // Without a verdict but with a reason this line stays empty, while the frame around the input
  // still turns red because of the reason.
  if (disponible === null) return null
  // What is left is a refusal. The cast keeps the compiler from checking motivo, so a new reason
  // needs its own entry in MENSAJES_SUBDOMINIO. Suggestions do not depend on a reason, and their
  // buttons have a type of their own so that picking one does not submit the form.
  return (
    <>
      {motivo && (
        <p className={clsx(linea, 'text-destructive')}>
          <X className="mt-0.5 size-4 shrink-0" aria-hidden />
          {MENSAJES_SUBDOMINIO[motivo as keyof typeof MENSAJES_SUBDOMINIO]}
        </p>
      )}
      {sugerencias.length > 0 && (
        <div className="flex flex-wrap items-center gap-2 pt-2">
          <span className="text-muted-foreground">Prueba:</span>
          {sugerencias.map((sugerencia) => (
            <button
              key={sugerencia}
              type="button"
              onClick={() => onElegir(sugerencia)}
              className="min-h-11 rounded-full border border-border px-4 font-medium hover:bg-muted"
            >
              {sugerencia}
            </button>
          ))}
        </div>
      )}
    </>
  )
}
