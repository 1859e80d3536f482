/*
 * Presents the Windows till application: a download block, its advantages, the installation steps
 * and the requirements. What it offers depends on the constants of `instaladorCaja.ts`: `Descarga`
 * switches between a button and a notice, and `Requisitos` adds the file's fingerprint when there
 * is installer data. Support links close the page, with chat included only when a chat link
 * exists.
 */
import { Download, ShieldCheck } from 'lucide-react'
import { Link } from 'react-router'
import { AparecerAlDesplazar } from '@/platform/marketing/bloques/AparecerAlDesplazar.tsx'
import { BotonEnlace } from '@/platform/marketing/bloques/BotonEnlace.tsx'
import { EncabezadoSeccion } from '@/platform/marketing/bloques/EncabezadoSeccion.tsx'
import { EtiquetaPildora } from '@/platform/marketing/bloques/EtiquetaPildora.tsx'
import { PuntoFuerte } from '@/platform/marketing/bloques/PuntoFuerte.tsx'
import { useMetaPagina } from '@/platform/marketing/bloques/useMetaPagina.ts'
import { enlaceChatSoporte } from '@/platform/marketing/contenido/enlacesSoporte.ts'
import {
  INSTALADOR_CAJA,
  MB_INSTALADOR,
  PASOS_INSTALACION,
  URL_INSTALADOR,
  VENTAJAS_CAJA,
} from '@/platform/marketing/contenido/instaladorCaja.ts'
import { META_PAGINAS } from '@/platform/marketing/contenido/metaPaginas.ts'
import { CorreoSoporte } from '@/platform/marketing/paginas/CorreoSoporte.tsx'
import { useDesdeElInicio } from '@/platform/marketing/paginas/useIrAlAncla.ts'

/**
 * In the advantages, `nivel="h2"` comes after the spread so that it wins over a `nivel` in the
 * data; these headings sit directly under the page's `h1`. The step numbers are drawn from the
 * index, 0 giving 1, and hidden from screen readers because the ordered list already conveys the
 * position. The text of each step is its key, so two steps may not be worded the same.
 */
export function DescargasComercial() {
  useMetaPagina(META_PAGINAS['/descargas'])
  useDesdeElInicio()
  return (
    <main>
      <AparecerAlDesplazar
        inmediato
        className="mx-auto max-w-4xl px-5 pt-16 pb-16 text-center sm:px-8 lg:pt-24 lg:pb-20"
      >
        <EtiquetaPildora>Descargas</EtiquetaPildora>
        <h1 className="rotulo-grande mt-6 text-noche">Tavrix Caja para Windows</h1>
        <p className="mx-auto mt-7 max-w-[58ch] text-lg text-muted-foreground leading-relaxed">
          La app de escritorio para la computadora de tu caja: cobra, imprime tickets y comandas, y sigue
          trabajando cuando se va el internet.
        </p>
        <Descarga />
      </AparecerAlDesplazar>
      <section className="mx-auto grid max-w-7xl gap-x-8 gap-y-10 px-5 pb-20 sm:px-8 md:grid-cols-3 lg:pb-28">
        {VENTAJAS_CAJA.map((ventaja) => (
          <AparecerAlDesplazar key={ventaja.titulo}>
            <PuntoFuerte {...ventaja} nivel="h2" />
          </AparecerAlDesplazar>
        ))}
      </section>
      <section className="bg-niebla">
        <div className="mx-auto grid max-w-7xl items-start gap-14 px-5 py-20 sm:px-8 lg:grid-cols-[1.2fr_1fr] lg:gap-20 lg:py-28">
          <div>
            <EncabezadoSeccion etiqueta="Instalación" titulo="Instálala en pocos pasos" />
            <ol className="mt-10 space-y-7">
              {PASOS_INSTALACION.map((paso, lugar) => (
                <li key={paso} className="flex gap-5">
                  <span
                    aria-hidden
                    className="grid size-11 shrink-0 place-content-center rounded-full bg-noche font-bold font-display text-lg text-white"
                  >
                    {lugar + 1}
                  </span>
                  <p className="max-w-[52ch] self-center text-lg leading-relaxed [overflow-wrap:anywhere]">
                    {paso}
                  </p>
                </li>
              ))}
            </ol>
          </div>
          <AparecerAlDesplazar className="rounded-3xl bg-white p-7 sm:p-9">
            <Requisitos />
          </AparecerAlDesplazar>
        </div>
      </section>
    </main>
  )
}

/**
 * Shown inside the page's first block, right under the introduction, so the visitor finds either
 * the button or the reason there is none.
 */
function Descarga() {
  // Both values are needed: the record supplies the version and the URL supplies the button's
  // target. Returning here also narrows their types, so the code below can use them without
  // further checks.
  if (!INSTALADOR_CAJA || !URL_INSTALADOR) {
    return (
      <p className="mx-auto mt-9 max-w-[46ch] rounded-2xl bg-niebla px-6 py-4 font-medium text-noche">
        Todavía no hay un instalador publicado. Mientras tanto, tu caja funciona en el navegador.
      </p>
    )
  }
  // The version and size stand next to the button, but the supported Windows versions are fixed
  // text, repeated in `Requisitos`; a change of support has to be made in both places.
  return (
    <>
      <BotonEnlace a={URL_INSTALADOR} download className="mt-9" grande>
        <Download aria-hidden />
        Descargar para Windows
      </BotonEnlace>
      <p className="mt-4 text-muted-foreground text-sm">
        Versión {INSTALADOR_CAJA.version} · {MB_INSTALADOR} MB · Windows 10 u 11 de 64 bits
      </p>
    </>
  )
}

/**
 * Shared by the sign-up link and the WhatsApp link. `CorreoSoporte` brings its own classes with
 * the same look.
 */
const ENLACE = 'font-semibold text-enfasis underline underline-offset-4'

/**
 * The fingerprint names the file and prints its SHA-256 for comparison with the downloaded copy.
 * `break-all` lets it wrap, as 64 characters without a space would overflow a narrow card.
 */
function Requisitos() {
  // Decides how the closing sentence reads: "Escríbenos por WhatsApp o a …" with a chat link,
  // "Escríbenos a …" without one. The spaces are written as strings such as `{' por '}` because
  // JSX drops whitespace around line breaks, and the words would otherwise run together.
  const chat = enlaceChatSoporte()
  return (
    <>
      <h2 className="rotulo-chico text-noche">Necesitas</h2>
      <ul className="mt-4 list-disc space-y-2.5 pl-5 leading-relaxed marker:text-enfasis">
        <li>Una computadora con Windows 10 u 11 de 64 bits.</li>
        <li>
          Una cuenta de Tavrix (
          <Link to="/registro" className={ENLACE}>
            créala aquí
          </Link>
          ).
        </li>
        <li>Para comanderas Wi-Fi: que estén en la misma red que la computadora.</li>
      </ul>
      {INSTALADOR_CAJA && (
        <div className="mt-8 border-border border-t pt-8">
          <h2 className="rotulo-chico flex items-center gap-2.5 text-noche">
            <ShieldCheck aria-hidden className="size-6 text-enfasis" />
            Verificar el archivo
          </h2>
          <p className="mt-3 text-muted-foreground [overflow-wrap:anywhere]">
            Huella SHA-256 de {INSTALADOR_CAJA.archivo}:
          </p>
          <code className="mt-3 block break-all rounded-xl bg-niebla p-4 text-sm">
            {INSTALADOR_CAJA.sha256}
          </code>
        </div>
      )}
      <p className="mt-8 border-border border-t pt-6 leading-relaxed">
        ¿Dudas con la instalación? Escríbenos
        {chat && (
          <>
            {' por '}
            <a href={chat} target="_blank" rel="noopener noreferrer" className={ENLACE}>
              WhatsApp
            </a>
            {' o'}
          </>
        )}
        {' a '}
        <CorreoSoporte />.
      </p>
    </>
  )
}
