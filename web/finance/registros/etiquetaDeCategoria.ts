import type { OpcionDeSelector } from '@/ui/Selector.tsx'

/** A stored category in people's words; one that is not among these is shown as it is stored. */
export const etiquetaDeCategoria = (
  categorias: readonly OpcionDeSelector<string>[],
  guardada: string | null,
): string => categorias.find(({ valor }) => valor === guardada)?.etiqueta ?? (guardada || '-')
