/*
 * Follows the reader's reduced-motion setting through a media query.
 */
import { useMedios } from '@/ui/useMovil.ts'

export const usePrefiereMenosMovimiento = (): boolean => useMedios('(prefers-reduced-motion: reduce)')
