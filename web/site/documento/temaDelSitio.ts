import { esEstiloSitio } from '@/core/tema/estilosSitio.ts'
import type { TemaSitio } from '@/core/tema/TemaSitio.ts'
import { type DocumentoSitio, esObjeto } from '@/site/documento/DocumentoSitio.ts'

/** The theme of a design, whole whatever is missing in it; without colours the style's own ones apply. */
export function temaDelSitio({ tema }: DocumentoSitio): TemaSitio {
  const { id, modo, colores, tipografia } = esObjeto(tema) ? tema : {}
  return {
    id: esEstiloSitio(id) ? id : 'moderno',
    modo: modo === 'claro' ? 'claro' : 'oscuro',
    colores: esObjeto(colores) ? colores : { primario: '', secundario: '', acento: '' },
    ...(esObjeto(tipografia) && { tipografia }),
  }
}
