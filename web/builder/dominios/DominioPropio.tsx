/*
 * Shows the page where a restaurant connects its own domain: its present address, a form for a new
 * one, and a card for each domain in the list. useDominios supplies the list, the running action
 * and the challenge; the form and the cards act through its `correr`, and the only state kept here
 * is the text being typed. While there is a `reto`, the proof of ownership stands under the form,
 * and its buttons either send the domain again or drop the challenge.
 */
import { Globe } from 'lucide-react'
import { type SubmitEvent, useState } from 'react'
import { RetoDePropiedad } from '@/builder/dominios/RetoDePropiedad.tsx'
import { TarjetaDominio } from '@/builder/dominios/TarjetaDominio.tsx'
import { useDominios } from '@/builder/dominios/useDominios.ts'
import { urlRestaurante } from '@/core/dominio/urlRestaurante.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'
import { Seccion } from '@/ui/Seccion.tsx'

const EJEMPLO = 'turestaurante.com'

/** The restaurant's own domains: what to write at the provider, step by step, until the site opens there. */
export function DominioPropio() {
  const { company } = useTenant()
  // One `ocupado` serves the form, the challenge and the cards, so the form's button stays
  // disabled while an action runs, whichever of them began it.
  const { lista, cargando, cargar, ocupado, correr, reto, olvidarReto } = useDominios()
  const [escrito, setEscrito] = useState('')
  // Without a slug both strings are empty and the link is left out. `direccion` is the same
  // address without its scheme, for reading and for the cards.
  const url = company?.slug ? urlRestaurante(company.slug) : ''
  const direccion = url.replace(/^https?:\/\//, '')
  // Visits go on being sent there only while the site opens there.
  const principal = lista?.dominios.find((uno) => uno.principal && uno.verificado && uno.estado === 'activo')

  async function conectar(evento: SubmitEvent) {
    evento.preventDefault()
    // Spaces alone are not sent, nor is a second request while another runs. The host goes as it
    // was typed, since the trimming here is only for the test.
    if (!escrito.trim() || ocupado) return
    // An earlier challenge belongs to an earlier attempt; left in place, its record could be taken
    // for the one this domain needs.
    olvidarReto()
    const exito = 'Dominio agregado. Sigue los pasos para conectarlo.'
    // The field is emptied only on success, so a domain that was refused can be corrected without
    // typing it all again.
    if (await correr({ accion: 'agregar', host: escrito }, 'agregar', exito)) setEscrito('')
  }

  // The proof is checked by sending 'agregar' once more, now with the host of the challenge and
  // not what is in the field. On failure this returns before dropping the challenge, so its record
  // can be tried again later.
  async function comprobar(host: string) {
    const exito = 'Comprobamos que el dominio es tuyo. Sigue los pasos para conectarlo.'
    if (!(await correr({ accion: 'agregar', host }, 'agregar', exito))) return
    olvidarReto()
    setEscrito('')
  }

  // A list that is already there stays on screen during a reload: the spinner and the failure both
  // need `lista` to be missing, and `cargando` picks between them.
  return (
    <div className="grid max-w-3xl grid-cols-1 gap-5">
      <Seccion
        titulo={
          <>
            <Globe aria-hidden className="size-5 text-muted-foreground" strokeWidth={1.75} />
            Dominio propio
          </>
        }
        descripcion={
          <>
            Usa tu propio dominio (por ejemplo <b>www.{EJEMPLO}</b>) para tu sitio y tus pedidos en línea. Te
            guiamos paso a paso y el certificado de seguridad (https) va incluido.
          </>
        }
      >
        <div className="rounded-lg bg-muted/60 px-4 py-3 text-sm">
          <p className="text-muted-foreground">Tu dirección en Tavrix</p>
          {url && (
            <a
              href={url}
              target="_blank"
              rel="noreferrer"
              className="inline-flex min-h-8 items-center font-medium break-all text-enfasis underline-offset-4 hover:underline"
            >
              {direccion}
            </a>
          )}
          {principal && <p>Las visitas a esta dirección se envían a {principal.host}.</p>}
        </div>
        <form onSubmit={conectar} className="flex flex-wrap items-start gap-2">
          <Campo
            id="dominio-nuevo"
            etiqueta="Paso 1: escribe tu dominio"
            ayuda="Escríbelo con o sin www. ¿Aún no tienes dominio? Cómpralo en Hostinger, GoDaddy, Namecheap o tu proveedor favorito y vuelve aquí."
            className="min-w-56 flex-1"
          >
            <Entrada
              value={escrito}
              onChange={({ target }) => setEscrito(target.value)}
              placeholder={EJEMPLO}
              inputMode="url"
              autoComplete="off"
              autoCapitalize="none"
              autoCorrect="off"
              spellCheck={false}
            />
          </Campo>
          <Button
            type="submit"
            ocupado={ocupado === 'agregar'}
            disabled={!escrito.trim() || ocupado !== null}
            className="sm:mt-[1.625rem] max-sm:w-full"
          >
            Conectar dominio
          </Button>
        </form>
        {reto && (
          <RetoDePropiedad
            reto={reto}
            ocupado={ocupado}
            onComprobar={() => void comprobar(reto.host)}
            onCancelar={olvidarReto}
          />
        )}
      </Seccion>
      {cargando && !lista && <Cargando />}
      {!cargando && !lista && (
        <EstadoFallido titulo="No pudimos leer tus dominios" onReintentar={cargar} reintentando={cargando} />
      )}
      {lista && !lista.configurado && (
        <p
          role="status"
          className="rounded-xl border border-warning/40 bg-warning/8 px-4 py-3 text-sm text-pretty"
        >
          Por ahora nadie revisa los dominios de este servidor. Puedes agregar el tuyo y crear sus registros,
          pero no se activará hasta que quien lo administra encienda la revisión.
        </p>
      )}
      {lista?.dominios.map((dominio) => (
        <TarjetaDominio
          key={dominio.host}
          dominio={dominio}
          ocupado={ocupado}
          configurado={lista.configurado}
          direccion={direccion}
          correr={correr}
        />
      ))}
    </div>
  )
}
