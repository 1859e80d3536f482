import { type ClassValue, clsx } from 'clsx'
import { twMerge } from 'tailwind-merge'

/** Joins conditional class names; among conflicting utilities the last one stays. */
export function unirClases(...clases: ClassValue[]): string {
  return twMerge(clsx(clases))
}
