/*
 * Renders the company page: introduction, history, mission and vision, values, team and contact.
 * The restaurant's facts, the values and the people come from shared content, so editing that data
 * changes the page without touching the markup. `Equipo` and `Contacto` carry ids that the site's
 * footer links to. The contact options adapt to the support settings: mail is present in any case,
 * chat only when there is a link for it.
 */
import { Mail, MessageCircle, UserPlus } from 'lucide-react'
import { datosSoporte } from '@/core/dominio/datosSoporte.ts'
import { AparecerAlDesplazar } from '@/platform/marketing/bloques/AparecerAlDesplazar.tsx'
import { BotonEnlace } from '@/platform/marketing/bloques/BotonEnlace.tsx'
import { EncabezadoSeccion } from '@/platform/marketing/bloques/EncabezadoSeccion.tsx'
import { EnlaceConFlecha } from '@/platform/marketing/bloques/EnlaceConFlecha.tsx'
import { EtiquetaPildora } from '@/platform/marketing/bloques/EtiquetaPildora.tsx'
import { InsigniaReconocimiento } from '@/platform/marketing/bloques/InsigniaReconocimiento.tsx'
import { useMetaPagina } from '@/platform/marketing/bloques/useMetaPagina.ts'
import { CASO_EXITO, EQUIPO_EMPRESA, VALORES_EMPRESA } from '@/platform/marketing/contenido/datosDeMuestra.ts'
import { enlaceChatSoporte, enlaceCorreoSoporte } from '@/platform/marketing/contenido/enlacesSoporte.ts'
import { MODULOS_PLATAFORMA } from '@/platform/marketing/contenido/modulosPlataforma.ts'
import { useIrAlAncla } from '@/platform/marketing/paginas/useIrAlAncla.ts'
import { iniciales } from '@/ui/iniciales.ts'

/**
 * These names are visible throughout the module, which is why `Equipo` renames a member's `nombre`
 * to `persona`: the restaurant's name would otherwise be shadowed there.
 */
const { nombre, ciudad, inicio, duracion, premio, premioEvento } = CASO_EXITO

export function EmpresaComercial() {
  // Title and description are built from the same city and restaurant as the history below, so a
  // change in `CASO_EXITO` reaches search results and page together.
  useMetaPagina({
    titulo: `Software para restaurantes hecho en ${ciudad} | Tavrix`,
    descripcion: `Tavrix es software para restaurantes de ${ciudad}, nacido en la cocina de ${nombre}. Conoce nuestra historia, misión, valores y equipo.`,
  })
  // `PieSitio` links to `/empresa#equipo` and `/empresa#contacto`, so this page handles anchors
  // where the case study and download pages call `useDesdeElInicio`. The ids in the sections below
  // have to keep matching those links.
  useIrAlAncla()
  return (
    <main>
      <AparecerAlDesplazar
        inmediato
        className="mx-auto max-w-5xl px-5 pt-16 pb-20 text-center sm:px-8 lg:pt-24 lg:pb-28"
      >
        <EtiquetaPildora>Sobre Tavrix</EtiquetaPildora>
        <h1 className="rotulo-grande mt-6 text-noche">
          Hacemos que operar un restaurante sea <em className="text-enfasis not-italic">más simple</em>
        </h1>
        <p className="mx-auto mt-7 max-w-[58ch] text-lg text-muted-foreground leading-relaxed">
          Tavrix conecta la caja, la cocina, los pedidos en línea, el reparto y los números de tu restaurante,
          para que tú le des tu tiempo a la comida y a tu gente.
        </p>
      </AparecerAlDesplazar>
      <Historia />
      <Proposito />
      <Valores />
      <Equipo />
      <Contacto />
    </main>
  )
}

/**
 * Tells the story with the name, city, dates and award taken from `CASO_EXITO`, while the year
 * 2026 and the list of features are fixed in the text. The `{' '}` after the restaurant's name
 * keeps a space that JSX would drop at the line break.
 */
function Historia() {
  // The first figure follows the list of modules, so adding one raises the number without an edit
  // here; the other two are fixed claims. `String` gives all three the same type, as "0%" cannot
  // be a number. The label is the key when drawing them, so the labels have to differ.
  const cifras = [
    { valor: String(MODULOS_PLATAFORMA.length), etiqueta: 'módulos conectados' },
    { valor: '1', etiqueta: 'sistema para todo el restaurante' },
    { valor: '0%', etiqueta: 'comisión por pedido en línea' },
  ]
  return (
    <section className="sobre-oscuro bg-noche text-white">
      <div className="mx-auto grid max-w-7xl gap-14 px-5 py-20 sm:px-8 lg:grid-cols-[1.6fr_1fr] lg:gap-24 lg:py-28">
        <AparecerAlDesplazar>
          <EtiquetaPildora oscuro>Nuestra historia</EtiquetaPildora>
          <h2 className="rotulo mt-5">No nació en una oficina. Nació en una cocina.</h2>
          <div className="mt-7 max-w-[60ch] space-y-5 text-lg text-white/75 leading-relaxed">
            <p>
              Tavrix empezó en {inicio}, el día en que {nombre} abrió sus puertas en {ciudad}. Su punto de
              venta se desarrolló desde el primer turno: cada noche llena, cada orden perdida y cada corte que
              no cuadraba se volvió una función nueva.
            </p>
            <p>
              En {duracion} de operación sumó pedidos en línea, reparto con seguimiento, pantallas de cocina
              por estación, el club de lealtad y reportes que el dueño lee en su celular. En 2026, {nombre}{' '}
              fue reconocido como {premio} en los {premioEvento}. Hoy ese mismo sistema está abierto a
              cualquier restaurante, desde su primer día.
            </p>
          </div>
          <div className="mt-9 flex flex-wrap items-center gap-x-8 gap-y-5">
            <InsigniaReconocimiento />
            <EnlaceConFlecha a="/casos/pelkor-sushi" className="text-brasa">
              Ver el caso completo
            </EnlaceConFlecha>
          </div>
        </AparecerAlDesplazar>
        <AparecerAlDesplazar delay={120} className="self-center">
          <ul className="grid gap-8 sm:grid-cols-3 lg:grid-cols-1 lg:gap-10">
            {cifras.map(({ valor, etiqueta }) => (
              <li key={etiqueta} className="border-white/20 border-t pt-5">
                <strong className="block font-display font-extrabold text-6xl tabular-nums tracking-tight lg:text-7xl">
                  {valor}
                </strong>
                <span className="mt-2 block text-white/75">{etiqueta}</span>
              </li>
            ))}
          </ul>
        </AparecerAlDesplazar>
      </div>
    </section>
  )
}

/**
 * Two cards side by side on large screens and stacked below that. Each has its own colours, and
 * `sobre-oscuro` goes with the dark one only. The second starts 100 later than the first, so they
 * appear in reading order.
 */
function Proposito() {
  return (
    <section className="mx-auto grid max-w-7xl gap-5 px-5 py-20 sm:px-8 lg:grid-cols-2 lg:py-28">
      <AparecerAlDesplazar className="rounded-3xl bg-brasa p-8 text-noche sm:p-11">
        <h2 className="font-sans font-semibold text-sm uppercase tracking-[0.12em]">Misión</h2>
        <p className="mt-5 text-balance font-bold font-display text-2xl leading-tight sm:text-4xl">
          Darle a cada restaurante, sin importar su tamaño, las herramientas de una gran cadena.
        </p>
      </AparecerAlDesplazar>
      <AparecerAlDesplazar delay={100} className="sobre-oscuro rounded-3xl bg-noche p-8 text-white sm:p-11">
        <h2 className="font-sans font-semibold text-brasa text-sm uppercase tracking-[0.12em]">Visión</h2>
        <p className="mt-5 text-balance font-bold font-display text-2xl leading-tight sm:text-4xl">
          Ser el sistema con el que los restaurantes de Latinoamérica operan, venden y crecen.
        </p>
      </AparecerAlDesplazar>
    </section>
  )
}

/**
 * The order of `VALORES_EMPRESA` sets both the printed number and the moment each card appears.
 * Index 0 gives "01" with no delay and index 3 gives "04" with 240; `padStart` leaves numbers from
 * 10 on as they are. The grid has four columns on large screens, so a fifth value would start a
 * second row.
 */
function Valores() {
  return (
    <section className="bg-niebla">
      <div className="mx-auto max-w-7xl px-5 py-20 sm:px-8 lg:py-28">
        <EncabezadoSeccion etiqueta="Lo que nos mueve" titulo="Nuestros valores" />
        <div className="mt-12 grid gap-5 sm:grid-cols-2 lg:grid-cols-4">
          {VALORES_EMPRESA.map(({ titulo, texto }, lugar) => (
            <AparecerAlDesplazar key={titulo} delay={80 * lugar} className="rounded-3xl bg-white p-7">
              <span className="font-display font-extrabold text-4xl text-enfasis tabular-nums">
                {String(lugar + 1).padStart(2, '0')}
              </span>
              <h3 className="rotulo-chico mt-6 text-noche">{titulo}</h3>
              <p className="mt-2.5 text-muted-foreground leading-relaxed">{texto}</p>
            </AparecerAlDesplazar>
          ))}
        </div>
      </div>
    </section>
  )
}

/**
 * A member without a photo gets a tile of the same size with the initials, so the cards line up
 * either way. The photo has an empty `alt` and the initials are `aria-hidden` because the name
 * follows as a heading and would be read twice. The invitation card after the list continues the
 * sequence of delays: with three members at 0, 80 and 160, it gets 240. It is shown even if the
 * list is empty. Names serve as keys and have to be unique.
 */
function Equipo() {
  // `scroll-mt-18` is 72 px at the default spacing, the height of the sticky header: 71 px plus
  // its 1 px border. Without it, a jump to this section would leave its top under the header. If
  // the header's height changes, this margin has to follow, here and in the other sections with an
  // id.
  return (
    <section
      id="equipo"
      className="mx-auto grid max-w-7xl scroll-mt-18 gap-12 px-5 py-20 sm:px-8 lg:grid-cols-[1fr_1.6fr] lg:gap-16 lg:py-28"
    >
      <EncabezadoSeccion
        etiqueta="Equipo"
        titulo="Las personas detrás de Tavrix"
        texto="Un equipo pequeño que conoce el restaurante desde adentro."
      />
      <div className="grid gap-5 md:grid-cols-2">
        {EQUIPO_EMPRESA.map(({ nombre: persona, puesto, texto, foto }, lugar) => (
          <AparecerAlDesplazar
            key={persona}
            delay={80 * lugar}
            className="rounded-3xl border border-border p-7"
          >
            {foto ? (
              <img
                src={foto}
                alt=""
                width={80}
                height={80}
                loading="lazy"
                className="size-20 rounded-2xl object-cover"
              />
            ) : (
              <span
                aria-hidden
                className="grid size-20 place-content-center rounded-2xl bg-noche font-bold font-display text-3xl text-white"
              >
                {iniciales(persona)}
              </span>
            )}
            <h3 className="rotulo-chico mt-6 text-noche">{persona}</h3>
            <p className="mt-1 font-semibold text-enfasis text-sm">{puesto}</p>
            <p className="mt-3 text-muted-foreground leading-relaxed">{texto}</p>
          </AparecerAlDesplazar>
        ))}
        <AparecerAlDesplazar
          delay={80 * EQUIPO_EMPRESA.length}
          className="rounded-3xl border-2 border-marino/30 border-dashed p-7"
        >
          <span className="grid size-20 place-content-center rounded-2xl bg-niebla text-marino">
            <UserPlus aria-hidden className="size-8" strokeWidth={1.75} />
          </span>
          <h3 className="rotulo-chico mt-6 text-noche">¿Quieres sumarte?</h3>
          <p className="mt-3 text-muted-foreground leading-relaxed">
            Buscamos gente a la que le gusten la tecnología y los restaurantes, para desarrollo, soporte y
            éxito de clientes.
          </p>
          <EnlaceConFlecha a={enlaceCorreoSoporte('Quiero trabajar en Tavrix')} className="mt-3 text-enfasis">
            Escríbenos
          </EnlaceConFlecha>
        </AparecerAlDesplazar>
      </div>
    </section>
  )
}

/**
 * Shared by the mail and WhatsApp cards so that they look alike. The classes are written out whole
 * because Tailwind finds them by scanning the source text.
 */
const MEDIO =
  'flex items-center gap-5 rounded-2xl border border-white/20 p-5 transition-colors hover:border-brasa hover:bg-white/5'

/**
 * The mail card shows the address from `datosSoporte` while its link comes from
 * `enlaceCorreoSoporte`. `min-w-0` lets the text shrink below its natural width inside the flex
 * row; without it, `break-words` would not wrap a long address and the card would overflow on
 * narrow screens.
 */
function Contacto() {
  // Without a chat link the WhatsApp card is left out, and the mail card and the sign-up button
  // close up in the grid.
  const chat = enlaceChatSoporte('Hola, quiero conocer Tavrix')
  return (
    <section id="contacto" className="sobre-oscuro scroll-mt-18 bg-marino text-white">
      <div className="mx-auto grid max-w-7xl grid-cols-1 items-center gap-12 px-5 py-20 sm:px-8 lg:grid-cols-[1.3fr_1fr] lg:gap-24 lg:py-28">
        <AparecerAlDesplazar>
          <EtiquetaPildora oscuro>Contacto</EtiquetaPildora>
          <h2 className="rotulo mt-5">Hablemos de tu restaurante</h2>
          <p className="mt-6 max-w-[52ch] text-lg text-white/75 leading-relaxed">
            Cuéntanos cuántas sucursales tienes y cómo vendes hoy. Te ayudamos a decidir si Tavrix es para ti,
            sin compromiso.
          </p>
        </AparecerAlDesplazar>
        <AparecerAlDesplazar delay={120} className="grid grid-cols-1 gap-3">
          <a href={enlaceCorreoSoporte('Quiero conocer Tavrix')} className={MEDIO}>
            <Mail aria-hidden className="size-7 shrink-0 text-brasa" strokeWidth={1.75} />
            <span className="min-w-0">
              <span className="block text-sm text-white/75">Correo</span>
              <strong className="block break-words text-lg">{datosSoporte().email}</strong>
            </span>
          </a>
          {chat && (
            <a href={chat} target="_blank" rel="noopener noreferrer" className={MEDIO}>
              <MessageCircle aria-hidden className="size-7 shrink-0 text-brasa" strokeWidth={1.75} />
              <span>
                <span className="block text-sm text-white/75">WhatsApp</span>
                <strong className="block text-lg">Escríbenos</strong>
              </span>
            </a>
          )}
          <BotonEnlace a="/registro" className="mt-3" grande>
            Crea tu cuenta ahora
          </BotonEnlace>
        </AparecerAlDesplazar>
      </div>
    </section>
  )
}
