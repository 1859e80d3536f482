import type { SucursalGuardada } from '@/admin/sucursales/SucursalGuardada.ts'
import { urlResenaValida } from '@/core/enlaces/urlResenaValida.ts'
import { leerCoordenadas } from '@/core/mapa/coordenadas.ts'
import { slugTexto } from '@/core/texto/slugTexto.ts'

/** A branch as it is typed. What begins with `p_` stands on its public page. */
export interface FormularioSucursal {
  readonly name: string
  readonly slug: string
  readonly address: string
  readonly phone: string
  readonly whatsapp: string
  readonly lat: string
  readonly lng: string
  /** The staff clocks in near the branch alone. */
  readonly checar_cerca: boolean
  readonly timezone: string
  readonly is_active: boolean
  readonly mp_terminales: string
  readonly resena_url: string
  readonly publicar: boolean
  readonly p_nombre: string
  readonly p_zona: string
  readonly p_calle: string
  readonly p_colonia: string
  readonly p_cp: string
  readonly p_referencia: string
  readonly p_horario: string
  readonly p_colonias: string
  readonly p_descripcion: string
  readonly p_imagen: string
}

const TEXTOS_DE_PAGINA = [
  'nombre',
  'zona',
  'calle',
  'colonia',
  'cp',
  'referencia',
  'horario',
  'descripcion',
  'imagen',
] as const

type Pagina = Readonly<Record<string, unknown>>

/** What the page says, or said before it was switched off. */
const paginaDe = (guardada: SucursalGuardada | null): Pagina | null =>
  ((guardada?.pagina ?? guardada?.pagina_apagada) as Pagina | null | undefined) ?? null

/** The form for a stored branch; null begins a new one. */
export function llenarFormulario(guardada: SucursalGuardada | null, zonaHoraria: string): FormularioSucursal {
  const pagina = paginaDe(guardada)
  const texto = (clave: (typeof TEXTOS_DE_PAGINA)[number]) => String(pagina?.[clave] ?? '')
  return {
    name: guardada?.name ?? '',
    slug: guardada?.slug ?? '',
    address: guardada?.address ?? '',
    phone: guardada?.phone ?? '',
    whatsapp: guardada?.whatsapp ?? '',
    lat: String(guardada?.lat ?? ''),
    lng: String(guardada?.lng ?? ''),
    // Without a place nobody is asked where he is.
    checar_cerca: guardada !== null && !guardada.checar_donde_sea && guardada.lat !== null,
    timezone: guardada ? (guardada.timezone ?? '') : zonaHoraria,
    is_active: guardada?.is_active ?? true,
    mp_terminales: guardada?.mp_terminales.join(', ') ?? '',
    resena_url: guardada?.resena_url ?? '',
    publicar: (guardada?.pagina ?? null) !== null,
    p_nombre: texto('nombre'),
    p_zona: texto('zona'),
    p_calle: texto('calle'),
    p_colonia: texto('colonia'),
    p_cp: texto('cp'),
    p_referencia: texto('referencia'),
    p_horario: texto('horario'),
    p_colonias: Array.isArray(pagina?.colonias) ? pagina.colonias.join(', ') : '',
    p_descripcion: texto('descripcion'),
    p_imagen: texto('imagen'),
  }
}

/** What is still wrong with the form; null when it can be sent. */
export function revisarSucursal(forma: FormularioSucursal): string | null {
  const { name, resena_url, checar_cerca } = forma
  if (!name.trim()) return 'El nombre es obligatorio'
  const lugar = leerCoordenadas(forma.lat, forma.lng)
  if (lugar.error) return lugar.error
  if (checar_cerca && lugar.lat === null) {
    return 'Pon la ubicación de la sucursal: sin ella, el personal registra su entrada desde donde sea'
  }
  if (resena_url.trim() && !urlResenaValida(resena_url)) return 'La liga de reseña debe empezar con https://'
  return null
}

/** The identifier under which the branch will be found. */
export const slugDe = ({ name, slug }: FormularioSucursal): string => slug.trim() || slugTexto(name)

/** What the branch's row takes from the form. */
export function filaDeSucursal(forma: FormularioSucursal, guardada: SucursalGuardada | null) {
  const resena_url = forma.resena_url.trim() || null
  const { lat, lng } = leerCoordenadas(forma.lat, forma.lng)
  return {
    name: forma.name.trim(),
    slug: slugDe(forma),
    address: forma.address || null,
    phone: forma.phone || null,
    whatsapp: forma.whatsapp || null,
    lat,
    lng,
    checar_donde_sea: !forma.checar_cerca,
    timezone: forma.timezone || null,
    is_active: forma.is_active,
    mp_terminales: [...new Set(forma.mp_terminales.split(/[\s,]+/).filter(Boolean))],
    pagina: forma.publicar ? componerPagina(forma, paginaDe(guardada)) : null,
    // An old link that would no longer be accepted does not keep the rest from being saved.
    ...(resena_url !== (guardada?.resena_url ?? null) && { resena_url }),
  }
}

function componerPagina(forma: FormularioSucursal, guardada: Pagina | null) {
  // The page takes these from the fields below. They said it before, and would go stale.
  const viejas = ['direccion', 'mapsQuery']
  if (forma.p_horario.trim() !== (guardada?.horario ?? '')) viejas.push('horarioSeo', 'abre', 'cierra')
  const resto = Object.fromEntries(
    Object.entries(guardada ?? {}).filter(([clave]) => !viejas.includes(clave)),
  )
  const textos = TEXTOS_DE_PAGINA.map((clave) => [clave, forma[`p_${clave}`].trim() || undefined] as const)
  const colonias = forma.p_colonias.split(',').map((una) => una.trim())
  return { ...resto, ...Object.fromEntries(textos), colonias: colonias.filter(Boolean) }
}
