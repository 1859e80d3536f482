/*
 * Lets the owner of a site choose one font for headings and one for text, or leave either to the
 * style. The saved theme is the only state: each render reads the two choices out of it, and a new
 * choice goes back through onCambiar as a whole theme. A field without a choice has no entry in
 * the theme, so that it follows the font of whatever style is set. A sample of both appears as
 * soon as one of them is chosen.
 */
import { Rotulado } from '@/builder/estilo/ControlesDeTexto.tsx'
import type { PanelEstiloSitioProps } from '@/builder/estilo/PanelEstiloSitio.tsx'
import { cargarFuente } from '@/core/tema/cargarFuentes.ts'
import { estiloSitio } from '@/core/tema/estilosSitio.ts'
import { esFuenteSitio, FUENTES_SITIO, type IdFuenteSitio } from '@/core/tema/fuentesSitio.ts'
import { Campo } from '@/ui/Campo.tsx'
import { type OpcionDeSelector, Selector } from '@/ui/Selector.tsx'

const GRUPOS_FUENTES = ['Con remate', 'Sin remate', 'Llamativa', 'Manuscrita'] as const
const IDS = Object.keys(FUENTES_SITIO).filter(esFuenteSitio)
/**
 * Built group by group, so that the options of a group stand together in the order of
 * GRUPOS_FUENTES. A font whose tipo is not in that list would be offered nowhere.
 */
const FUENTES: readonly OpcionDeSelector<IdFuenteSitio>[] = GRUPOS_FUENTES.flatMap((grupo) =>
  IDS.filter((id) => FUENTES_SITIO[id].tipo === grupo).map((id) => ({
    valor: id,
    etiqueta: FUENTES_SITIO[id].nombre,
    fuente: FUENTES_SITIO[id].familia,
    grupo,
  })),
)

/** The fonts of headings and text, in place of those that the style brings. */
export function SelectorTipografia({ tema, onCambiar }: PanelEstiloSitioProps) {
  const estilo = estiloSitio(tema.id)
  const deLetra = (campo: 'titulos' | 'texto', delEstilo: string) => {
    const id = tema.tipografia?.[campo]
    // An id that esFuenteSitio refuses counts as no choice: the selector then shows the style's
    // own font instead of an empty value.
    return { campo, delEstilo, id: esFuenteSitio(id) ? id : undefined }
  }
  const titulos = deLetra('titulos', estilo.fuenteTitulos)
  const texto = deLetra('texto', estilo.fuenteTexto)
  const familia = ({ id, delEstilo }: typeof titulos) => (id ? FUENTES_SITIO[id].familia : delEstilo)

  function elegir(campo: 'titulos' | 'texto', elegida: IdFuenteSitio | 'estilo'): void {
    // Taken out of the theme first, so that resto can be handed on without any tipografia when no
    // choice is left.
    const { tipografia, ...resto } = tema
    const fuentes = { ...tipografia, [campo]: elegida === 'estilo' ? undefined : elegida }
    // Going back to the style leaves undefined under that field, which is dropped here. With only
    // titulos chosen, setting it to 'estilo' leaves no entries, and the theme loses tipografia
    // altogether.
    const puestas = Object.entries(fuentes).filter(([, fuente]) => fuente)
    onCambiar(
      puestas.length > 0 ? { ...resto, tipografia: Object.fromEntries(puestas) } : resto,
      `fuente-${campo}`,
    )
  }

  return (
    <Rotulado nombre="Tipografía">
      <div className="grid gap-3">
        {[
          { ...titulos, etiqueta: 'Títulos' },
          { ...texto, etiqueta: 'Texto' },
        ].map(({ campo, etiqueta, delEstilo, id }) => (
          <Campo key={campo} etiqueta={etiqueta}>
            <Selector<IdFuenteSitio | 'estilo'>
              valor={id ?? 'estilo'}
              onCambio={(elegida) => elegir(campo, elegida)}
              // Each font is offered in its own letters.
              onAbrir={() => IDS.forEach(cargarFuente)}
              opciones={[
                { valor: 'estilo', etiqueta: `Del estilo (${primeraFamilia(delEstilo)})` },
                ...FUENTES,
              ]}
            />
          </Campo>
        ))}
        {(titulos.id || texto.id) && (
          <div className="rounded-xl border p-3">
            <p className="text-xl font-semibold" style={{ fontFamily: familia(titulos) }}>
              Así se ven tus títulos
            </p>
            <p className="mt-1 text-sm" style={{ fontFamily: familia(texto) }}>
              Y así el texto de tu sitio: claro y fácil de leer.
            </p>
          </div>
        )}
      </div>
    </Rotulado>
  )
}

/**
 * The first name of a CSS font list without its single quotes: "'Lora', serif" gives Lora.
 */
const primeraFamilia = (familias: string) => familias.split(',')[0]?.replaceAll("'", '')
