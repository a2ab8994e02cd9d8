import angular from 'angular-eslint';
import { createTypeScriptImportResolver } from 'eslint-import-resolver-typescript';
import { importX } from 'eslint-plugin-import-x';
import { defineConfig, globalIgnores } from 'eslint/config';
import ts from 'typescript-eslint';

/** A folder imports nothing of the app but itself and what is named here. */
function usesOnly(folder, others, message) {
  const allowed = [folder, 'environments', ...others].map((name) => `./${name}`);
  return keepsOut(folder, { from: './src', except: allowed, message });
}

function keepsOut(folder, zone) {
  return {
    files: [`src/${folder}/**/*.ts`],
    rules: {
      'import-x/no-restricted-paths': ['error', { zones: [{ target: `./src/${folder}`, ...zone }] }],
    },
  };
}

export default defineConfig(
  globalIgnores(['dist', 'coverage', '.angular', 'test-results', 'playwright-report']),
  {
    files: ['**/*.ts'],
    extends: [ts.configs.strictTypeChecked, ts.configs.stylisticTypeChecked],
    plugins: { 'import-x': importX },
    languageOptions: { parserOptions: { projectService: true, tsconfigRootDir: import.meta.dirname } },
    settings: {
      'import-x/resolver-next': [
        createTypeScriptImportResolver({ project: 'tsconfig.*.json', noWarnOnMultipleProjects: true }),
      ],
    },
    rules: {
      'import-x/no-cycle': ['error', { ignoreExternal: true }],
      '@typescript-eslint/no-confusing-void-expression': ['error', { ignoreArrowShorthand: true }],
      '@typescript-eslint/no-empty-function': 'off',
      '@typescript-eslint/no-extraneous-class': [
        'error',
        { allowStaticOnly: true, allowWithDecorator: true },
      ],
      '@typescript-eslint/no-unnecessary-type-parameters': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_$' }],
      '@typescript-eslint/only-throw-error': [
        'error',
        { allow: [{ from: 'package', package: '@angular/common', name: 'HttpErrorResponse' }] },
      ],
      '@typescript-eslint/prefer-nullish-coalescing': ['error', { ignorePrimitives: true }],
      '@typescript-eslint/restrict-template-expressions': [
        'error',
        { allowNumber: true, allowBoolean: true },
      ],
      '@typescript-eslint/unbound-method': ['error', { ignoreStatic: true }],
    },
  },
  {
    files: ['src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      '@angular-eslint/component-class-suffix': 'off',
      '@angular-eslint/component-selector': [
        'error',
        { type: 'element', prefix: 'app', style: 'kebab-case' },
      ],
      '@angular-eslint/prefer-signals': 'error',
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          paths: [
            {
              name: '@ionic/angular',
              message:
                'Import each part from its own path, such as @ionic/angular/ion-button: the first load stays small.',
              allowTypeImports: true,
            },
          ],
        },
      ],
      '@angular-eslint/no-uncalled-signals': 'error',
      'no-restricted-syntax': [
        'error',
        {
          selector:
            'ClassDeclaration:has(> Decorator[expression.callee.name="Component"]) > ClassBody > PropertyDefinition[readonly=false]:not([accessibility="private"], [declare=true])',
          message: 'What a template shows is a signal: make this a readonly signal, or private.',
        },
      ],
    },
  },
  usesOnly('calc', [], 'The calculation library stands alone.'),
  usesOnly('platform', [], 'The platform layer knows nothing of the app.'),
  usesOnly('components', ['core', 'platform'], 'The shared parts know nothing of a sale.'),
  usesOnly('core', ['calc', 'platform'], 'What every screen uses knows none of them.'),
  {
    files: ['**/*.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
  },
);
